/*
 * Builds songs from the lines of a sheet, one song at a time. Read opens a song at the word 'song'
 * and hands the lines to ReadLine, which fills the current song; indented lines go to the beat or
 * section opened last. Finish runs before the next song and at the end, and keeps a song only if
 * the sections in its order fit its parts and patterns. A mistake on the way goes through Break,
 * which reports it and makes the remaining lines of that song be skipped.
 */
using Corvane.ContentBuilder.Sound.Instruments;
using Corvane.Engine.Content;

namespace Corvane.ContentBuilder.Sound.Music;

/// <summary>Reads songs. A song with a mistake is told with its line and left out.</summary>
internal sealed class ScoreReader(DrumKit drums, Action<ContentProblem> tell)
{
    /// <summary>
    /// Holds finished songs only, so 'like' can copy just those that came before and passed their
    /// checks. A later song of the same name replaces the earlier one.
    /// </summary>
    private readonly Dictionary<string, Song> _songs = [];
    private Song? _song;
    private Section? _section;
    /// <summary>
    /// The beat that indented lines now add to. It is set by 'beat' and cleared by the next line
    /// without indent, as is the section.
    /// </summary>
    private Dictionary<string, string>? _beat;
    private bool _isBroken;

    public IReadOnlyCollection<Song> Read(IReadOnlyList<SheetLine> lines)
    {
        foreach (SheetLine line in lines)
        {
            if (line.Words[0] == "song")
            {
                // The song before must be checked while its fields are still in place and before
                // the broken mark is cleared.
                Finish();
                _isBroken = false;
                _song = new Song(line.Words.Length > 1 ? line.Words[1] : "", line);
            }
            else if (_song == null || _isBroken)
            {
                continue;
            }

            try
            {
                ReadLine(line);
                // Added after the line was read, since 'like' puts another song into the field and
                // the line has to go to that one.
                _song.Text += string.Join(' ', line.Words) + "\n";
            }
            catch (Exception mistake) when (mistake is FormatException or IndexOutOfRangeException)
            {
                // A missing word shows as an index out of range, so the readers below need not
                // count words themselves.
                Break(line, mistake is FormatException ? mistake.Message : "the line is too short");
            }
        }

        Finish();
        return _songs.Values;
    }

    private void Break(SheetLine line, string text)
    {
        _isBroken = true;
        tell(new ContentProblem(line.File, line.Number, $"'{_song!.Name}' stays silent: {text}"));
    }

    /// <summary>
    /// Checks wait until the whole song is read, so parts and patterns may be written after the
    /// sections that use them. Sections outside the order are not checked.
    /// </summary>
    private void Finish()
    {
        if (_song == null || _isBroken)
        {
            return;
        }

        foreach ((Section section, _) in _song.Order)
        {
            foreach ((string part, List<Bar> bars) in section.Parts)
            {
                if (Check(section, part, bars) is { } problem)
                {
                    Break(problem.Line, problem.Text);
                    // One mistake silences the song, so the search ends here and the song is not
                    // stored.
                    return;
                }
            }
        }

        if (_song.Order.Count == 0)
        {
            Break(_song.Line, "it has no order of sections");
            return;
        }

        _songs[_song.Name] = _song;
    }

    /// <summary>
    /// Gives the first reason why a part cannot play in a section, or null when it can.
    /// </summary>
    private (SheetLine Line, string Text)? Check(Section section, string partName, List<Bar> bars)
    {
        if (!_song!.Parts.TryGetValue(partName, out SongPart? part))
        {
            // There is always a first bar, because ReadBars refuses a line without bars.
            return (bars[0].Line, $"there is no part '{partName}'");
        }

        // The bars must fit the section a whole number of times, because the Arranger repeats
        // them. Under 8 bars of chords, 1, 2, 4 or 8 bars pass; 3 or 16 do not.
        if (bars.Count > section.Chords.Count || section.Chords.Count % bars.Count != 0)
        {
            return (bars[0].Line, $"'{partName}' has {bars.Count} bars where section {section.Name} has {section.Chords.Count}");
        }

        foreach (Bar bar in bars)
        {
            // The same '@' name means a beat for drums and a pattern for other parts, so the
            // lookup depends on the part.
            if (bar.Pattern != null && !(part.IsDrums ? _song.Beats.ContainsKey(bar.Pattern) : _song.Patterns.ContainsKey(bar.Pattern)))
            {
                return (bar.Line, $"there is no {(part.IsDrums ? "beat" : "pattern")} '{bar.Pattern}'");
            }

            // The one thing drums may have besides a beat is a bar with a single rest.
            if (part.IsDrums && bar.Pattern == null && bar.Signs is not ["."])
            {
                return (bar.Line, $"'{partName}' plays beats, not '{string.Join(' ', bar.Signs)}'");
            }

            // Patterns are stored as they are written, so their signs are tried here, where a part
            // uses them.
            if (!part.IsDrums && Unplayable(bar.Pattern != null ? _song.Patterns[bar.Pattern] : bar.Signs) is { } mistake)
            {
                return (bar.Line, mistake);
            }
        }

        return null;
    }

    /// <summary>
    /// Tries the signs as the Arranger would read them and turns its exception into text, which can
    /// then be told with the line of the bar.
    /// </summary>
    private static string? Unplayable(string[] signs)
    {
        try
        {
            Array.ForEach(signs, Arranger.Try);
            return signs.Length == 0 ? "a bar is empty" : null;
        }
        catch (FormatException mistake)
        {
            return mistake.Message;
        }
    }

    private void ReadLine(SheetLine line)
    {
        string[] words = line.Words;
        if (line.IsIndented)
        {
            // The beat is asked first, but both are never open together: a line without indent
            // clears them before it opens one.
            if (_beat != null)
            {
                ReadBeat(words);
            }
            else if (_section != null)
            {
                ReadSection(line);
            }
            else
            {
                throw new FormatException("this belongs to no section");
            }

            return;
        }

        _beat = null;
        _section = null;
        // Keeps the song begun by this line's owner, because 'like' changes the field.
        Song song = _song!;
        switch (words[0])
        {
            case "song":
                // Nothing is left to do: Read has already made the song and sends the line here
                // only so that it joins the song's text.
                break;
            case "like":
                // The copy takes the place of the song begun so far and gets only its name and
                // line, so 'like' belongs before the other settings.
                _song = _songs.TryGetValue(words[1], out Song? model) ? model.Like(song.Name, song.Line) : throw new FormatException($"there is no song '{words[1]}' before it");
                break;
            case "tempo":
                song.Tempo = Math.Clamp(Number(words[1]), 30f, 300f);
                break;
            case "swing16":
                // Both sixteenths of a pair keep some length within these limits; at 0 or 1 one of
                // them would have none.
                song.Swing = Math.Clamp(Number(words[1]), 0.3f, 0.8f);
                break;
            case "human":
                song.Human = Number(words[1]);
                break;
            case "loudness":
                song.Loudness = Number(words[1]);
                break;
            case "glue":
                song.Glue = Math.Max(1f, Number(words[1]));
                break;
            case "room":
                song.Room = (Number(words[1]), Number(words[2]), Number(words[3]));
                break;
            case "once":
                song.EndsOnce = true;
                break;
            case "layered":
                song.IsLayered = true;
                break;
            case "versions":
                song.HasVersions = true;
                break;
            case "part":
                song.Parts[words[1]] = ReadPart(words);
                break;
            case "pattern":
                song.Patterns[words[1]] = words[2..];
                break;
            case "beat":
                song.Beats[words[1]] = _beat = [];
                // The same dictionary is stored and kept open, so the indented lines that follow
                // fill the song's beat.
                break;
            case "section":
                // A third word names an earlier section to start from, whose bars stay until lines
                // of the new section replace them.
                _section = words.Length > 2
                    ? song.Sections.TryGetValue(words[2], out Section? other) ? other.Copy(words[1], line) : throw new FormatException($"there is no section '{words[2]}'")
                    : new Section(words[1], line);
                song.Sections[words[1]] = _section;
                break;
            case "order":
                ReadOrder(words);
                break;
            case "variant":
                song.Variants.Add(ReadVariant(words));
                break;
            default:
                throw new FormatException($"'{words[0]}' is no word of a song");
        }
    }

    private static float Number(string word) => Amount.Read(word).Least;

    private SongPart ReadPart(string[] words)
    {
        var part = new SongPart(words[1], words[2]);
        if (!part.IsDrums && Instrument.Find(part.Instrument) == null)
        {
            throw new FormatException($"there is no instrument '{part.Instrument}'");
        }

        // Settings come as pairs of name and value after the instrument. A name without a value
        // runs past the end and is told as a line that is too short.
        for (int i = 3; i < words.Length; i += 2)
        {
            float value = Number(words[i + 1]);
            // A setting that is not named keeps the value a new part starts with. Pan is written
            // in hundredths, so 50 becomes 0.5.
            part = words[i] switch
            {
                "level" => part with { Level = value },
                "pan" => part with { Pan = value / 100f },
                "verb" => part with { Verb = value },
                "layer" => part with { Layer = (int)value },
                "low" => part with { Low = (int)value },
                "high" => part with { High = (int)value },
                "tone" => part with { Tone = value },
                "late" => part with { Late = value },
                _ => throw new FormatException($"'{words[i]}' is no setting of a part"),
            };
        }

        return part;
    }

    private void ReadBeat(string[] words)
    {
        // The signs may be grouped with spaces: 'X... x... X... x...' becomes one text of 16.
        string strokes = string.Concat(words.Skip(1));
        if (!drums.Has(words[0]))
        {
            throw new FormatException($"there is no drum '{words[0]}'");
        }

        // Arranger.Strokes reads 16 signs by index, so a shorter beat would fail there.
        if (strokes.Length != 16 || strokes.AsSpan().IndexOfAnyExcept("Xxo:.") >= 0)
        {
            throw new FormatException($"a beat has 16 signs out of X x o : and ., not '{strokes}'");
        }

        _beat![words[0]] = strokes;
    }

    private void ReadSection(SheetLine line)
    {
        string name = line.Words[0];
        Section section = _section!;
        if (name == "dyn")
        {
            section.LoudAtStart = Number(line.Words[1]);
            section.LoudAtEnd = Number(line.Words[2]);
            return;
        }

        // The first line written here replaces what came from another section; more lines go on from it.
        bool isFirst = section.OwnLines.Add(name);
        List<Bar> bars = ReadBars(line);
        if (name == "chords")
        {
            // The names are not read until AddRange runs below. An unknown chord therefore fails
            // after the clearing, but its song is given up as a whole.
            IEnumerable<Chord[]> chords = bars.Select(bar => bar.Signs.Select(Chord.Read).ToArray());
            if (isFirst)
            {
                section.Chords.Clear();
            }

            section.Chords.AddRange(chords);
        }
        else if (isFirst || !section.Parts.TryGetValue(name, out List<Bar>? before))
        {
            section.Parts[name] = bars;
        }
        else
        {
            // Makes a new list, so the one it goes on from is left as it was.
            section.Parts[name] = [.. before, .. bars];
        }
    }

    private static List<Bar> ReadBars(SheetLine line)
    {
        var bars = new List<Bar>();
        var signs = new List<string>();
        foreach (string word in line.Words.Skip(1))
        {
            if (word == "|")
            {
                Flush();
            }
            else if (word[0] == '@')
            {
                // Signs before the pattern form their own bar, which must be added first to keep
                // the order.
                Flush();
                string[] parts = word[1..].Split('*');
                int times = parts.Length > 1 ? (int)Number(parts[1]) : 1;
                // The repeated bars are one object, which is fine as long as nobody changes the
                // signs of a bar. A count of 0 adds none.
                bars.AddRange(Enumerable.Repeat(new Bar([], parts[0], line), times));
            }
            else
            {
                signs.Add(word);
            }
        }

        Flush();
        return bars.Count > 0 ? bars : throw new FormatException("the line has no bars");

        void Flush()
        {
            // Without signs nothing is added, so a bar line at the start, at the end or next to a
            // pattern makes no empty bar.
            if (signs.Count > 0)
            {
                bars.Add(new Bar([.. signs], null, line));
                signs.Clear();
            }
        }
    }

    private void ReadOrder(string[] words)
    {
        // A later order replaces an earlier one, including the one a copied song may bring along.
        _song!.Order.Clear();
        foreach (string word in words.Skip(1))
        {
            // 'verse-bass-lead' plays the section verse without the parts bass and lead. A section
            // with a dash in its name can therefore not be called up here.
            string[] parts = word.Split('-');
            // Sections must be written, with chords, before the order names them. The Arranger
            // takes its bars from the chords, so a section without them would have no length.
            if (!_song.Sections.TryGetValue(parts[0], out Section? section) || section.Chords.Count == 0)
            {
                throw new FormatException($"there is no section '{parts[0]}' with chords");
            }

            _song.Order.Add((section, [.. parts.Skip(1)]));
        }
    }

    private SongVariant ReadVariant(string[] words)
    {
        var variant = new SongVariant(words[1]);
        // The mode holds until the next mode word, so 'off bass lead gain melody 2' leaves out two
        // parts and then sets one gain. A part before any mode word is refused.
        string mode = "";
        for (int i = 2; i < words.Length; i++)
        {
            if (words[i] is "off" or "swap" or "gain")
            {
                mode = words[i];
                continue;
            }

            if (!_song!.Parts.ContainsKey(words[i]))
            {
                throw new FormatException($"there is no part '{words[i]}'");
            }

            switch (mode)
            {
                case "off":
                    variant.Off.Add(words[i]);
                    break;
                case "swap":
                    string[] instrument = words[i + 1].Split('-');
                    if (Instrument.Find(instrument[0]) == null)
                    {
                        throw new FormatException($"there is no instrument '{instrument[0]}'");
                    }

                    // The part name is taken before the index moves on to the instrument, which
                    // the loop then steps over. A number after the dash is stored as negative:
                    // '-12' gives -12, and no dash gives 0.
                    variant.Swap[words[i++]] = (instrument[0], instrument.Length > 1 ? -(int)Number(instrument[1]) : 0);
                    break;
                case "gain":
                    variant.Gain[words[i]] = Number(words[i + 1]);
                    // Steps over the value, which would otherwise be looked up as a part.
                    i++;
                    break;
                default:
                    throw new FormatException("a variant says off, swap or gain");
            }
        }

        return variant;
    }
}
