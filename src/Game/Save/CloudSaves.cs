using Corvane.Engine;

namespace Corvane.Game.Save;

/// <summary>
/// Copies of the slots in the player's cloud: a folder beside the saved games, which any program may carry to other
/// computers. Nothing that goes wrong there touches a saved game.
/// </summary>
public sealed class CloudSaves(Host host)
{
    public const string Folder = "cloud";
    private const string Ending = ".snapshot";
    private const string DescriptionPrefix = "ts=";

    /// <summary>Whether the folder was there when it was last needed.</summary>
    public bool IsAuthenticated { get; private set; }

    public static string SlotSnapshotName(int slot) => $"slot{slot}";

    public static string EncodeDescription(string? timestamp) => DescriptionPrefix + timestamp;

    public static string DecodeDescription(string? description) =>
        description != null && description.StartsWith(DescriptionPrefix, StringComparison.Ordinal) ? description[DescriptionPrefix.Length..] : "";

    /// <summary>Finds the folder or makes it; nobody is asked for anything.</summary>
    public bool Authenticate()
    {
        try
        {
            Directory.CreateDirectory(Path.Combine(host.Saves.Folder, Folder));
            IsAuthenticated = true;
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            host.Log.Warning($"[CloudSaves] The folder can't be reached: {failure.Message}");
            IsAuthenticated = false;
        }

        return IsAuthenticated;
    }

    /// <summary>Copies a slot's file as it is on the disk. Uploads keep the order of the writes before them.</summary>
    public async Task UploadSlotAsync(int slot, string file, string? saveTimestamp)
    {
        if (!Authenticate())
        {
            return;
        }

        try
        {
            await host.Saves.Export(file, PathOf(slot), EncodeDescription(saveTimestamp));
            host.Log.Info($"[CloudSaves] Slot {slot} uploaded to cloud (ts={saveTimestamp}).");
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            host.Log.Warning($"[CloudSaves] Upload of slot {slot} failed: {failure.Message}");
            IsAuthenticated = false;
        }
    }

    /// <summary>A slot's copy; nothing where there is none that can be read whole.</summary>
    public CloudSlotInfo FetchSlot(int slot)
    {
        if (!IsAuthenticated || !File.Exists(PathOf(slot)))
        {
            return default;
        }

        try
        {
            (string description, byte[] data) = host.Saves.ReadExport(PathOf(slot));
            return new CloudSlotInfo(true, data, DecodeDescription(description));
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            host.Log.Warning($"[CloudSaves] The copy of slot {slot} is left alone: {failure.Message}");
            return default;
        }
    }

    private string PathOf(int slot) => Path.Combine(host.Saves.Folder, Folder, SlotSnapshotName(slot) + Ending);
}
