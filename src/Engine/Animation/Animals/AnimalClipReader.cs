/*
 * Turns the text of a clip file into finished AnimalClip objects. Read goes through the lines: a
 * "clip" line closes the clip before it and opens the next, and other lines add keys to the list
 * of each part they name. Finish then makes a track from each list, samples the tracks into evenly
 * spaced stances and empties the lists. The header and keys live in fields between lines, so
 * Finish has to run before Begin overwrites them, and once more after the last line. A mistake
 * stops the reading with an exception.
 */
using System.Globalization;
using System.Numerics;
using Corvane.Engine.Content;

namespace Corvane.Engine.Animation.Animals;

/// <summary>Reads the clips of animals. The head of content/animals/clips.txt explains the words.</summary>
public sealed class AnimalClipReader
{
    /// <summary>
    /// The count says how many numbers must follow the word; the rest of the four stay zero. The
    /// words also mark where the numbers of the part before them end.
    /// </summary>
    private static readonly IReadOnlyDictionary<string, (AnimalPart Part, int Numbers)> s_parts = new Dictionary<string, (AnimalPart, int)>
    {
        ["root"] = (AnimalPart.Root, 2), ["body"] = (AnimalPart.Body, 3), ["turn"] = (AnimalPart.Turn, 3), ["chest"] = (AnimalPart.Chest, 3), ["neck"] = (AnimalPart.Neck, 3),
        ["head"] = (AnimalPart.Head, 3), ["jaw"] = (AnimalPart.Jaw, 3), ["tail"] = (AnimalPart.Tail, 3), ["tip"] = (AnimalPart.Tip, 3),
        ["rfore"] = (AnimalPart.RightFore, 4), ["lfore"] = (AnimalPart.LeftFore, 4), ["rhind"] = (AnimalPart.RightHind, 4), ["lhind"] = (AnimalPart.LeftHind, 4),
        ["rwing"] = (AnimalPart.RightWing, 2), ["lwing"] = (AnimalPart.LeftWing, 2),
    };

    private readonly string _file;
    private readonly List<AnimalClip> _clips = [];
    /// <summary>
    /// One list for each AnimalPart, found by the part's number.
    /// </summary>
    private readonly List<ChannelKey>[] _keys = [.. Enumerable.Range(0, AnimalStance.PartCount).Select(_ => new List<ChannelKey>())];
    private int _line;
    private string _name = "";
    private float _length, _travel;
    /// <summary>
    /// A half clip writes down its first half, and KeysOf makes the second by swapping the sides.
    /// </summary>
    private bool _isLooping, _isHalf, _isAsleep;

    private AnimalClipReader(string file)
    {
        _file = file;
    }

    /// <summary>Reads one file; raises <see cref="ContentException"/> with the line of the first mistake.</summary>
    public static IReadOnlyList<AnimalClip> Read(string text, string file)
    {
        var reader = new AnimalClipReader(file);
        foreach (ReadOnlySpan<char> line in text.AsSpan().EnumerateLines())
        {
            // Counted before anything is skipped, so that blank lines and comments don't shift the
            // line given in an error.
            reader._line++;
            int comment = line.IndexOf('#');
            string[] words = (comment < 0 ? line : line[..comment]).ToString().Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries);
            if (words.Length > 0 && words[0] == "clip")
            {
                reader.Finish();
                reader.Begin(words);
            }
            else if (words.Length > 0)
            {
                reader.ReadMoment(words);
            }
        }

        reader.Finish();
        return reader._clips;
    }

    private void Begin(string[] words)
    {
        _name = words.Length > 2 ? words[1] : throw Wrong("a clip is written: clip NAME SECONDS");
        _length = Number(words[2]);
        (_isLooping, _isHalf, _isAsleep, _travel) = (false, false, false, 0f);
        // The open clip isn't in the list yet, so this compares with the finished clips of the
        // same file.
        if (_length <= 0f || _clips.Exists(clip => clip.Name == _name))
        {
            throw Wrong(_length <= 0f ? "a clip must be longer than nothing" : $"there are two clips '{_name}'");
        }

        for (int i = 3; i < words.Length; i++)
        {
            switch (words[i])
            {
                case "loop":
                    _isLooping = true;
                    break;
                case "half":
                    _isHalf = true;
                    break;
                case "asleep":
                    _isAsleep = true;
                    break;
                // Takes the word after it as its number, hence the extra step of i. As the last
                // word it has none and falls through to the error below.
                case "travel" when i + 1 < words.Length:
                    _travel = Number(words[++i]);
                    break;
                default:
                    throw Wrong($"'{words[i]}' says nothing about a clip");
            }
        }
    }

    private void ReadMoment(string[] words)
    {
        // "0.5!" is the moment 0.5 with its keys marked as stops.
        bool isStop = words[0].EndsWith('!');
        float time = Number(isStop ? words[0][..^1] : words[0]);
        // In a half clip of 1 second, moments may go up to 0.5; the small extra allows for
        // rounding in written times.
        if (_name.Length == 0 || time < 0f || time > (_isHalf ? _length / 2f : _length) + 1e-4f)
        {
            throw Wrong(_name.Length == 0 ? "this belongs into a clip" : $"{words[0]} lies outside the clip");
        }

        int at = 1;
        while (at < words.Length)
        {
            string word = words[at++];
            if (word == "|")
            {
                continue;
            }

            if (!s_parts.TryGetValue(word, out (AnimalPart Part, int Numbers) part))
            {
                throw Wrong($"'{word}' is no part of an animal{Suggestion.For(word, s_parts.Keys)}");
            }

            Vector4 place = Vector4.Zero;
            int count = 0;
            for (; at < words.Length && words[at] != "|" && !s_parts.ContainsKey(words[at]); at++, count++)
            {
                // Checked before the number is stored, which also keeps the index within the four
                // places of the vector.
                if (count == part.Numbers)
                {
                    throw Wrong($"'{word}' has only {part.Numbers} numbers");
                }

                place[count] = Number(words[at]);
            }

            if (count < part.Numbers)
            {
                throw Wrong($"'{word}' needs {part.Numbers} numbers");
            }

            List<ChannelKey> keys = _keys[(int)part.Part];
            // If a part is given twice for the same moment, the later one counts, so no two
            // written keys share a time.
            keys.RemoveAll(key => key.Time == time);
            keys.Add(new ChannelKey { Time = time, Place = place, IsStop = isStop });
        }
    }

    private void Finish()
    {
        if (_name.Length == 0)
        {
            return;
        }

        Track[] tracks = [.. Enumerable.Range(0, _keys.Length).Select(part => new Track(KeysOf((AnimalPart)part), 0f))];
        // One second gives 61 frames, both ends included. At least two are needed because
        // AnimalClip.Sample blends a frame with the one after it.
        var frames = new AnimalStance[Math.Max(2, (int)MathF.Ceiling(_length * AnimalClip.FrameRate) + 1)];
        for (int frame = 0; frame < frames.Length; frame++)
        {
            for (int part = 0; part < tracks.Length; part++)
            {
                // The frames are spread so that the last falls exactly on the end. A clip of 0.51
                // seconds has 32 frames, 0.51 / 31 seconds apart, which is the spacing Sample
                // reckons with.
                frames[frame][part] = At(tracks[part], _length * frame / (frames.Length - 1));
            }
        }

        _clips.Add(new AnimalClip(_name, _length, _isLooping, _travel, !tracks[(int)AnimalPart.RightWing].IsEmpty, frames) { IsAsleep = _isAsleep });
        _keys.ToList().ForEach(keys => keys.Clear());
        _name = "";
    }

    /// <summary>
    /// The order matters: the second half is made first, so that a loop repeats the whole pass, and
    /// sorting comes last because both steps append keys out of order.
    /// </summary>
    private ChannelKey[] KeysOf(AnimalPart part)
    {
        List<ChannelKey> keys = [.. _keys[(int)part]];
        if (_isHalf)
        {
            // Counts on each right part standing directly before its left one in AnimalPart.
            AnimalPart other = part switch
            {
                AnimalPart.RightFore or AnimalPart.RightHind or AnimalPart.RightWing => part + 1,
                AnimalPart.LeftFore or AnimalPart.LeftHind or AnimalPart.LeftWing => part - 1,
                _ => part,
            };
            // In a half clip of 1 second, a key of the left fore leg at 0.1 also becomes one of
            // the right fore leg at 0.6. Keys at the half itself are passed over, since they would
            // land on the clip's end.
            keys.AddRange(_keys[(int)other].Where(key => key.Time < _length / 2f - 1e-4f).Select(key => key with { Time = key.Time + _length / 2f, Place = Mirrored(part, key.Place) }));
        }

        if (_isLooping)
        {
            // What the last moment says again is the first one of the next pass.
            keys.RemoveAll(key => key.Time > _length - 1e-4f);
            // Copies of the pass before and after give the curve neighbours across the seam. With
            // a length of 1, a key at 0.9 also stands at -0.1 and 1.9, so the movement runs
            // smoothly from the end into the start.
            keys = [.. new[] { -1, 0, 1 }.SelectMany(pass => keys.Select(key => key with { Time = key.Time + pass * _length }))];
        }

        return [.. keys.OrderBy(key => key.Time)];
    }

    /// <summary>Feet and wings count outward and stay as they are; everything else leans to the other side.</summary>
    private static Vector4 Mirrored(AnimalPart part, Vector4 place) => part switch
    {
        AnimalPart.Body => place with { X = -place.X },
        > AnimalPart.Body and <= AnimalPart.Tip => place with { X = -place.X, Z = -place.Z },
        _ => place,
    };

    /// <summary>
    /// A part without keys gives zeros, which the solver takes as no turn and no shift from the
    /// rest pose.
    /// </summary>
    private static Vector4 At(Track track, float time)
    {
        if (track.IsEmpty)
        {
            return Vector4.Zero;
        }

        track.Around(time, out int k0, out int k1, out int k2, out int k3);
        ChannelKey[] keys = track.Keys;
        // With the same key on both sides there is no span to ease over, so its place holds.
        return k1 == k2 || time <= keys[k1].Time
            ? keys[k1].Place
            : Easing.Between(new Easing.Span(keys[k0], keys[k1], keys[k2], keys[k3], time), keys[k0].Place, keys[k1].Place, keys[k2].Place, keys[k3].Place);
    }

    /// <summary>
    /// The invariant culture reads "0.5" alike on every machine. TryParse also accepts infinity and
    /// NaN, which are refused here before they can spread into the frames.
    /// </summary>
    private float Number(string word) =>
        float.TryParse(word, NumberStyles.Float, CultureInfo.InvariantCulture, out float number) && float.IsFinite(number) ? number : throw Wrong($"'{word}' is no number");

    private ContentException Wrong(string text) => new(_file, _line, text);
}
