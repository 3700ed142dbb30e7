/*
 * Turns the text of one clip file into finished motion clips, line by line. Read makes a reader
 * for the file and gives the words of each line to ReadLine, which acts on the first word. Lines
 * without a known first word are keys, which go into the open pose or, if there is none, into the
 * open clip. A clip is checked and built by EndDraft when the next pose or clip begins or the text
 * ends, while a mirrored clip is built at once from a draft above it. The first mistake ends the
 * reading with a ContentException.
 */
using System.Globalization;
using System.Numerics;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;

namespace Corvane.Engine.Animation;

/// <summary>Reads clips written as text. The format is described in content/clips/README.md.</summary>
public sealed class ClipReader
{
    /// <summary>What every clip has to say, in some line or other.</summary>
    private static readonly Channel[] s_always = [.. Enum.GetValues<Channel>().Where(channel => channel is not (Channel.Root or Channel.Tumble))];

    private static readonly IReadOnlyDictionary<string, Channel> s_channels = new Dictionary<string, Channel>
    {
        ["root"] = Channel.Root, ["hips"] = Channel.Hips, ["turn"] = Channel.Turn, ["chest"] = Channel.Chest, ["head"] = Channel.Head,
        ["tumble"] = Channel.Tumble, ["grip"] = Channel.Grip,
        ["rhand"] = Channel.RightHand, ["lhand"] = Channel.LeftHand, ["rfoot"] = Channel.RightFoot, ["lfoot"] = Channel.LeftFoot,
    };

    private static readonly IReadOnlyDictionary<string, KeySpace> s_spaces = new Dictionary<string, KeySpace>
    {
        ["floor"] = KeySpace.Floor, ["root"] = KeySpace.Root, ["hips"] = KeySpace.Hips,
        ["fhead"] = KeySpace.PartnerHead, ["fchest"] = KeySpace.PartnerChest, ["fhips"] = KeySpace.PartnerHips,
        ["frhand"] = KeySpace.PartnerRightHand, ["flhand"] = KeySpace.PartnerLeftHand,
    };

    private readonly string _file;
    private readonly Dictionary<string, List<ClipKey>> _poses = [];
    /// <summary>
    /// Drafts stay here after they are built, as sources for mirrored clips.
    /// </summary>
    private readonly Dictionary<string, ClipDraft> _drafts = [];
    private readonly List<MotionClip> _clips = [];
    /// <summary>
    /// The keys of the line being read, emptied by ReadKeys at its start.
    /// </summary>
    private readonly List<ClipKey> _said = [];
    /// <summary>
    /// Applies to lengths read after a "scale" line, until another one changes it.
    /// </summary>
    private float _scale = 1f;
    private int _line;
    /// <summary>
    /// Set while the lines of a pose are read and null otherwise; it decides where key lines go.
    /// </summary>
    private List<ClipKey>? _pose;
    /// <summary>
    /// The clip being read; null before the first one, within a pose and after a mirrored clip.
    /// </summary>
    private ClipDraft? _draft;

    private ClipReader(string file)
    {
        _file = file;
    }

    /// <summary>Reads one file; raises <see cref="ContentException"/> with the line of the first mistake.</summary>
    public static IReadOnlyList<MotionClip> Read(string text, string file)
    {
        var reader = new ClipReader(file);
        foreach (ReadOnlySpan<char> line in text.AsSpan().EnumerateLines())
        {
            // Counted before the line is read, so that mistakes are told with lines starting at 1.
            // Empty lines and comments count too.
            reader._line++;
            int comment = line.IndexOf('#');
            string[] words = (comment < 0 ? line : line[..comment]).ToString().Split((char[]?)null, StringSplitOptions.RemoveEmptyEntries);
            if (words.Length > 0)
            {
                reader.ReadLine(words);
            }
        }

        // No further line closes the last clip, so it has to be done here.
        reader.EndDraft();
        return reader._clips;
    }

    private void ReadLine(string[] words)
    {
        switch (words[0])
        {
            case "scale":
                _scale = Number(words, 1);
                break;
            case "pose":
                EndDraft();
                // EndDraft builds the draft but doesn't let go of it; if it stayed, the next clip
                // line would build it a second time.
                _draft = null;
                _pose = [];
                if (!_poses.TryAdd(Word(words, 1, "a name"), _pose))
                {
                    throw Wrong($"there are two poses '{words[1]}'");
                }

                break;
            case "clip":
                EndDraft();
                _pose = null;
                StartClip(words);
                break;
            case "on":
                // Marks come as pairs of name and seconds. Whether they lie inside the clip is
                // checked in EndDraft, against the full length even for a half clip.
                for (int i = 1; i < words.Length; i += 2)
                {
                    Draft().Marks.Add(new ClipMark(words[i], Number(words, i + 1)));
                }

                break;
            case "lag":
                for (int i = 1; i < words.Length; i += 2)
                {
                    Draft().SetLag(words[i] switch
                    {
                        "chest" => [Channel.Chest],
                        "head" => [Channel.Head],
                        "hands" => [Channel.RightHand, Channel.LeftHand],
                        _ => throw Wrong($"'{words[i]}' can't lag; chest, head and hands can"),
                    }, Number(words, i + 1));
                }

                break;
            default:
                if (_pose != null)
                {
                    // The time 0 is only a filler, because PoseKeys gives the moment of the line
                    // that uses the pose.
                    ReadKeys(words, 0, 0f, false, _pose);
                }
                else
                {
                    ReadMoment(words);
                }

                break;
        }
    }

    private ClipDraft Draft() => _draft ?? throw Wrong("this belongs into a clip");

    private void StartClip(string[] words)
    {
        string name = Word(words, 1, "a name");
        if (_drafts.ContainsKey(name))
        {
            throw Wrong($"there are two clips '{name}'");
        }

        // Here "mirror" stands in the place where other clips have their length.
        if (words.Length > 2 && words[2] == "mirror")
        {
            Mirror(name, words);
            return;
        }

        float length = Number(words, 2);
        if (length <= 0f)
        {
            throw Wrong("a clip must be longer than nothing");
        }

        _draft = new ClipDraft(name, length, _line);
        for (int i = 3; i < words.Length; i++)
        {
            // Each case moves i past the words it uses up, so that the loop goes on with the next
            // setting.
            switch (words[i])
            {
                case "loop":
                    _draft.IsLooping = true;
                    break;
                case "half":
                    _draft.IsHalf = true;
                    break;
                case "travel":
                    // The first number is the way ahead, the second one the way to the right.
                    _draft.Travel.Y = Number(words, ++i) * _scale;
                    // The way to the right may be left out: "travel 1.4 loop" gives Y = 1.4 and X
                    // = 0, while "travel 1.4 .2" sets both.
                    if (i + 1 < words.Length && IsNumber(words[i + 1]))
                    {
                        _draft.Travel.X = Number(words, ++i) * _scale;
                    }

                    break;
                case "with":
                    // The partner may stand in another file, so its name isn't checked here;
                    // ClipLibrary.AddFolder does that.
                    _draft.Partner = Word(words, ++i, "the partner's clip");
                    _draft.PartnerDistance = Number(words, ++i) * _scale;
                    break;
                case "face":
                    _draft.Eyes = FacePart<Eyes>(words, ++i);
                    _draft.Mouth = FacePart<Mouth>(words, ++i);
                    break;
                default:
                    throw Wrong($"'{words[i]}' says nothing about a clip");
            }
        }

        // Checked after the last word, so that "half" may also stand before "loop".
        if (_draft.IsHalf && !_draft.IsLooping)
        {
            throw Wrong("only a loop can be written half");
        }

        _drafts[name] = _draft;
    }

    private T FacePart<T>(string[] words, int at) where T : struct, Enum
    {
        string word = Word(words, at, $"the {typeof(T).Name.ToLowerInvariant()} of the face");
        // TryParse would also take a number such as "3", so a word that begins with a digit is
        // refused.
        return Enum.TryParse(word, true, out T part) && !char.IsDigit(word[0]) ? part
            : throw Wrong($"no {typeof(T).Name.ToLowerInvariant()} can look '{word}'; {string.Join(", ", Enum.GetNames<T>()).ToLowerInvariant()} can be drawn");
    }

    /// <summary>"clip A mirror B keep POSE": right and left exchanged, but for the pose in which it meets other clips.</summary>
    private void Mirror(string name, string[] words)
    {
        string other = Word(words, 3, "the mirrored clip");
        ClipDraft source = _drafts.GetValueOrDefault(other) ?? throw Wrong($"there is no clip '{other}' above{Suggestion.For(other, _drafts.Keys)}");
        string? kept = words.Length > 4 && words[4] == "keep" ? Word(words, 5, "the name of a pose") : null;
        // Four words without a kept pose, six with one; anything longer is refused, and the kept
        // pose must already be known.
        if (words.Length > (kept == null ? 4 : 6) || (kept != null && !_poses.ContainsKey(kept)))
        {
            throw Wrong("a mirrored clip is written: clip NAME mirror OTHER keep POSE");
        }

        MotionClip clip = source.Build(name, true, kept);
        // The source was complete, but a kept pose stays on its side while the other keys change
        // theirs. If the pose names only rhand and a line of the clip gives lhand, both end up as
        // the right hand and nothing is left for the left one.
        foreach (Channel channel in s_always)
        {
            if (!clip.Says(channel))
            {
                throw Wrong($"the pose '{kept}' names only one side, so nothing says where {NameOf(channel)} is in '{name}'");
            }
        }

        _drafts[name] = source;
        _clips.Add(clip);
        // The clip before was already built; left in place, it would be built again by the next
        // EndDraft.
        _draft = null;
    }

    private void EndDraft()
    {
        if (_draft == null)
        {
            return;
        }

        // Root and tumble may stay unsaid. The mistake is told with the line where the clip
        // begins, since the reading has moved on by now.
        foreach (Channel channel in s_always)
        {
            if (!_draft.Keys.Exists(key => key.Channel == channel))
            {
                throw new ContentException(_file, _draft.Line, $"the clip '{_draft.Name}' never says where {NameOf(channel)} is");
            }
        }

        foreach (ClipMark mark in _draft.Marks)
        {
            if (mark.Time < 0f || mark.Time > _draft.Length)
            {
                throw new ContentException(_file, _draft.Line, $"the mark '{mark.Name}' lies outside the clip '{_draft.Name}'");
            }
        }

        _clips.Add(_draft.Build(_draft.Name, false, null));
    }

    private void ReadMoment(string[] words)
    {
        ClipDraft draft = Draft();
        string stated = words[0];
        // "0.4!" is a key at .4 seconds at which the movement stops.
        bool isStop = stated.EndsWith('!');
        float time = ParseNumber(isStop ? stated[..^1] : stated);
        // A half clip of 1.2 seconds is written from 0 to .6, and Build adds the rest. The small
        // slack below admits rounded times, such as .3334 where the half is .33335.
        float end = draft.IsHalf ? draft.Length / 2f : draft.Length;
        if (time < 0f || time > end + 1e-4f)
        {
            throw Wrong($"{stated} lies outside the clip, which is written from 0 to {end.ToString(CultureInfo.InvariantCulture)}");
        }

        ReadKeys(words, 1, time, isStop, draft.Keys);
    }

    /// <summary>
    /// Gathers the keys of one line in _said and only then merges them into the given list, because
    /// the root, which may come last in the line, decides where a used pose stands.
    /// </summary>
    private void ReadKeys(string[] words, int at, float time, bool isStop, List<ClipKey> keys)
    {
        _said.Clear();
        while (at < words.Length)
        {
            string word = words[at++];
            if (word == "|")
            {
                continue;
            }

            // Within a pose "use" isn't special and is refused as an unknown part of the body, so
            // poses can't be built from other poses.
            if (word == "use" && _pose == null)
            {
                _said.AddRange(PoseKeys(Word(words, at++, "the name of a pose"), time, isStop));
                continue;
            }

            int mark = word.IndexOf('@');
            if (!s_channels.TryGetValue(mark < 0 ? word : word[..mark], out Channel channel))
            {
                throw Wrong($"'{word}' is no part of the body{Suggestion.For(word, s_channels.Keys)}");
            }

            // Numbers left out are taken over from the latest key of the channel, this line first:
            // after "hips 0 .92 0", "hips .1" means .1 .92 0. The space isn't taken over.
            ClipKey? before = _said.FindLast(key => key.Channel == channel) ?? keys.FindLast(key => key.Channel == channel);
            var key = new ClipKey(channel, time, isStop, before) { Space = SpaceOf(channel, mark < 0 ? null : word[(mark + 1)..]) };
            int count = 0;
            for (; at < words.Length && IsNumber(words[at]); at++, count++)
            {
                if (count >= key.Numbers.Length)
                {
                    throw Wrong($"'{word}' has only {key.Numbers.Length} numbers");
                }

                // Only lengths are scaled: with a scale of .01, "hips 0 92 0" puts the hips at
                // .92, while angles stay as written. Numbers taken over were scaled when they were
                // read.
                key.Numbers[count] = ParseNumber(words[at]) * (ClipKey.IsLength(channel, count) ? _scale : 1f);
            }

            if (count == 0)
            {
                throw Wrong($"'{word}' needs numbers");
            }

            _said.Add(key);
        }

        // A pose stands where the body has got to, this line included.
        ClipKey? root = _said.FindLast(key => key.Channel == Channel.Root) ?? keys.FindLast(key => key.Channel == Channel.Root);
        foreach (ClipKey key in _said)
        {
            if (key.Pose != null && root != null)
            {
                key.Origin = new Vector3(root.Numbers[0], root.Numbers[1], root.Numbers[2]);
            }

            // A later key replaces one of the same channel and time, so "0 use stand | rhand .3 0
            // .2" changes just the right hand of the pose.
            keys.RemoveAll(known => known.Channel == key.Channel && known.Time == key.Time);
            keys.Add(key);
        }
    }

    /// <summary>
    /// Makes new keys with copied numbers, because ReadKeys sets their origin for this one use and
    /// the pose itself must stay as it is for the next.
    /// </summary>
    private IEnumerable<ClipKey> PoseKeys(string name, float time, bool isStop)
    {
        List<ClipKey> pose = _poses.GetValueOrDefault(name) ?? throw Wrong($"there is no pose '{name}'{Suggestion.For(name, _poses.Keys)}");
        return pose.Select(key => new ClipKey(key.Channel, time, isStop, key) { Space = key.Space, Pose = name });
    }

    private KeySpace SpaceOf(Channel channel, string? word)
    {
        bool isHand = channel is Channel.RightHand or Channel.LeftHand;
        bool isFoot = channel is Channel.RightFoot or Channel.LeftFoot;
        if (word == null)
        {
            return isHand ? KeySpace.Chest : KeySpace.Floor;
        }

        // Hands can use any space of the table, feet only floor, root and hips. Other channels
        // refuse every "@", and a hand gets the chest's space by leaving it out.
        return s_spaces.TryGetValue(word, out KeySpace space) && (isHand || (isFoot && space is KeySpace.Floor or KeySpace.Root or KeySpace.Hips))
            ? space
            : throw Wrong($"{NameOf(channel)} can't be measured from '@{word}'");
    }

    private static string NameOf(Channel channel) => s_channels.First(pair => pair.Value == channel).Key;

    private string Word(string[] words, int at, string what) => at < words.Length ? words[at] : throw Wrong($"{what} is missing");

    private float Number(string[] words, int at) => ParseNumber(Word(words, at, "a number"));

    /// <summary>
    /// Independent of the computer's language, and infinite or undefined values are refused, so
    /// later range checks deal with real numbers.
    /// </summary>
    private float ParseNumber(string word) =>
        float.TryParse(word, NumberStyles.Float, CultureInfo.InvariantCulture, out float number) && float.IsFinite(number) ? number : throw Wrong($"'{word}' is no number");

    /// <summary>
    /// Looks only at the first character, so "-x" counts as a number here and is then refused by
    /// ParseNumber. The word must not be empty, which the splitting in Read ensures.
    /// </summary>
    private static bool IsNumber(string word) => word[0] is (>= '0' and <= '9') or '-' or '.' or '+';

    /// <summary>
    /// Only makes the exception; the caller throws it, which lets it stand within expressions.
    /// </summary>
    private ContentException Wrong(string text) => new(_file, _line, text);
}
