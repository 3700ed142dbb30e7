/*
 * Turns content into AES-GCM encrypted bytes and back, with one key per folder that is read or
 * made at first use and then kept in memory. Encrypt and Decrypt work with that key, while Seal
 * puts it in front of the encrypted bytes so that Unseal can open them without the folder's key. A
 * stored file is signature, key mark, nonce, tag and encrypted content, in this order; writing and
 * reading must agree on it.
 */
using System.Security.Cryptography;

namespace Corvane.Engine.Storage;

/// <summary>
/// Encrypts save files so that a single changed byte is noticed. The key lies beside the files: it proves that they are
/// whole, and keeps no secret.
/// </summary>
internal sealed class SaveCipher(string folder, Log log)
{
    public const string KeyFile = "save.key";
    private const int KeyLength = 32, MarkLength = 4, NonceLength = 12, TagLength = 16;

    private static ReadOnlySpan<byte> Signature => "CVSAVE1\n"u8;

    /// <summary>
    /// Guards the making of the key: two threads that each made one would leave files that the kept
    /// key can't open.
    /// </summary>
    private readonly Lock _gate = new();
    private byte[]? _key;

    private static int HeaderLength => Signature.Length + MarkLength;

    /// <summary>Whoever deleted the key while the game runs gets it back: what is written now would be lost without it.</summary>
    public byte[] Encrypt(ReadOnlySpan<byte> content)
    {
        // Must come before the look at the file: at first use this makes the key file, so the
        // warning is left for one that vanished later.
        byte[] key = Key();
        string path = Path.Combine(folder, KeyFile);
        if (!File.Exists(path))
        {
            log.Warning($"[SaveCipher] {KeyFile} was gone and is written again.");
            AtomicFile.Write(path, key);
        }

        return Encrypt(content, key);
    }

    public byte[] Decrypt(string file, ReadOnlySpan<byte> stored) => Decrypt(file, stored, Key());

    /// <summary>Encrypts for another computer: the key comes first.</summary>
    public byte[] Seal(ReadOnlySpan<byte> content) => [.. Key(), .. Encrypt(content)];

    /// <summary>
    /// A copy of just the key's 32 bytes or fewer has nothing to open and counts as cut off.
    /// </summary>
    public static byte[] Unseal(string file, ReadOnlySpan<byte> stored) => stored.Length > KeyLength
        ? Decrypt(file, stored[KeyLength..], stored[..KeyLength].ToArray()) : throw new SaveFileException(file, "was cut off.");

    private static byte[] Encrypt(ReadOnlySpan<byte> content, byte[] key)
    {
        // 8 + 4 + 12 + 16 bytes come before the content, so 100 bytes become 140.
        byte[] stored = new byte[HeaderLength + NonceLength + TagLength + content.Length];
        Signature.CopyTo(stored);
        Mark(key).CopyTo(stored.AsSpan(Signature.Length));
        Span<byte> nonce = stored.AsSpan(HeaderLength, NonceLength);
        // GCM breaks down when a nonce is used twice with one key, so each call draws a new one.
        RandomNumberGenerator.Fill(nonce);
        using var cipher = new AesGcm(key, TagLength);
        // The header goes in as associated data: it stays readable, but the tag covers it too.
        cipher.Encrypt(nonce, content, stored.AsSpan(HeaderLength + NonceLength + TagLength),
            stored.AsSpan(HeaderLength + NonceLength, TagLength), stored.AsSpan(0, HeaderLength));
        return stored;
    }

    private static byte[] Decrypt(string file, ReadOnlySpan<byte> stored, byte[] key)
    {
        if (!stored.StartsWith(Signature) || stored.Length < HeaderLength + NonceLength + TagLength)
        {
            throw new SaveFileException(file, "is no encrypted saved game, or it was cut off.");
        }

        // Looked at before decrypting, because a wrong key would otherwise fail on the tag just as
        // damage does, and the player could not be told which it was.
        if (!stored.Slice(Signature.Length, MarkLength).SequenceEqual(Mark(key)))
        {
            throw new SaveFileException(file, $"was written with another {KeyFile}. Put the one that belongs to it back beside it.");
        }

        byte[] content = new byte[stored.Length - HeaderLength - NonceLength - TagLength];
        try
        {
            using var cipher = new AesGcm(key, TagLength);
            cipher.Decrypt(stored.Slice(HeaderLength, NonceLength), stored[(HeaderLength + NonceLength + TagLength)..],
                stored.Slice(HeaderLength + NonceLength, TagLength), content, stored[..HeaderLength]);
        }
        catch (CryptographicException failure)
        {
            throw new SaveFileException(file, "is damaged.", failure);
        }

        return content;
    }

    /// <summary>
    /// Four bytes of the hash tell keys apart without showing the key. Should two keys share them,
    /// the tag still fails.
    /// </summary>
    private static byte[] Mark(byte[] key) => SHA256.HashData(key)[..MarkLength];

    private byte[] Key()
    {
        lock (_gate)
        {
            return _key ??= ReadOrMakeKey();
        }
    }

    private byte[] ReadOrMakeKey()
    {
        string path = Path.Combine(folder, KeyFile);
        if (File.Exists(path))
        {
            byte[] known = File.ReadAllBytes(path);
            if (known.Length == KeyLength)
            {
                return known;
            }

            // Moved away first, as the new key is written under the same name. The code then goes
            // on as if there had been no key.
            log.Error($"[SaveCipher] {KeyFile} is damaged and was kept as {AtomicFile.SetAside(path, DateTime.Now)}.");
        }

        string[] orphans = Directory.Exists(folder) ? [.. Directory.EnumerateFiles(folder, "*" + SaveFiles.Ending).Select(Path.GetFileName)!] : [];
        if (orphans.Length > 0)
        {
            log.Error($"[SaveCipher] {KeyFile} is missing, so {string.Join(", ", orphans)} can't be read. They stay as they are; put the key back to play them.");
        }

        byte[] made = RandomNumberGenerator.GetBytes(KeyLength);
        // On disk before anything is encrypted with it. If this write fails, no key is kept, and
        // the next call starts over.
        AtomicFile.Write(path, made);
        return made;
    }
}
