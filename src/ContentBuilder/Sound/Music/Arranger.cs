/*
 * Lays a song out bar by bar and turns the signs of a part into timed notes or drum strokes. The
 * constructor unrolls the order of sections into one list of bars, and Strokes and Notes walk
 * through it, asking BarOf what the part plays, Time when it sounds and Dynamic how loud the
 * section is there. For notes, Strip takes the suffixes off a sign and Read turns the rest into
 * pitches with the help of the chord. Try sends a single sign down the same path without a song,
 * so that mistakes can be found beforehand.
 */
using Corvane.ContentBuilder.Sound.Instruments;

namespace Corvane.ContentBuilder.Sound.Music;

/// <summary>Turns what is written into what is played: notes and strokes with their times and strengths.</summary>
internal sealed class Arranger(Song song)
{
    private const float StringGap = 0.011f;

    /// <summary>
    /// A section that comes twice in the order has its bars here twice, each time with the parts
    /// left out on that occasion. The bar number counts from the start of the section.
    /// </summary>
    private readonly List<(Chord[] Chords, Section Section, HashSet<string> Without, int BarInSection)> _bars =
        [.. song.Order.SelectMany(entry => entry.Section.Chords.Select((chords, bar) => (chords, entry.Section, entry.Without, bar)))];

    /// <summary>The chord at a time, for checks.</summary>
    public Chord ChordAt(double seconds)
    {
        // The small addition keeps a time that rounding put just before a bar line from falling
        // into the bar before. Times behind the end wrap to the beginning.
        double bars = Math.Max(0, seconds / song.BarSeconds + 1e-6);
        Chord[] chords = _bars[(int)bars % _bars.Count].Chords;
        return chords[(int)((bars - (int)bars) * chords.Length)];
    }

    public List<DrumStroke> Strokes(SongPart part, Dice dice)
    {
        var strokes = new List<DrumStroke>();
        for (int bar = 0; bar < _bars.Count; bar++)
        {
            // Skips bars where the part is silent or has no pattern, which for drums means a
            // written rest.
            if (BarOf(part, bar) is not { Pattern: { } pattern })
            {
                continue;
            }

            foreach ((string drum, string signs) in song.Beats[pattern])
            {
                for (int i = 0; i < 16; i++)
                {
                    float velocity = signs[i] switch { 'X' => 0.95f, 'x' => 0.74f, 'o' => 0.42f, ':' => 0.26f, _ => 0f };
                    if (velocity > 0f)
                    {
                        // Human and Late are in milliseconds, hence the division.
                        double late = dice.Swing() * song.Human / 1000 + part.Late / 1000;
                        strokes.Add(new DrumStroke(Math.Max(0, Time(bar, i / 16.0) + late), drum, velocity * Dynamic(bar, i / 16.0) * dice.Around(song.Human > 0f ? 0.05f : 0f)));
                    }
                }
            }
        }

        return strokes;
    }

    public List<Note> Notes(SongPart part, Instrument instrument, Dice dice)
    {
        var notes = new List<Note>();
        var voicing = new Voicing(part.Low, part.High, instrument.PlaysFifths);
        // Counts the notes at the end of the list that a hold sign may still lengthen. It outlives
        // the bar, so a hold can cross a bar line; after a rest it is 0 and a hold does nothing.
        int sounding = 0;
        for (int bar = 0; bar < _bars.Count; bar++)
        {
            Bar? played = BarOf(part, bar);
            string[] signs = played == null ? ["."] : played.Pattern != null ? song.Patterns[played.Pattern] : played.Signs;
            Chord[] chords = _bars[bar].Chords;
            for (int i = 0; i < signs.Length; i++)
            {
                double place = (double)i / signs.Length;
                // Taken as the difference of two played times, so that swing changes lengths as
                // well as starts.
                double length = Time(bar, (i + 1.0) / signs.Length) - Time(bar, place);
                if (signs[i] == "-")
                {
                    for (int n = notes.Count - sounding; n < notes.Count; n++)
                    {
                        notes[n] = notes[n] with { Length = notes[n].Length + length };
                    }

                    continue;
                }

                sounding = 0;
                if (signs[i] == ".")
                {
                    continue;
                }

                // A chord counts until the next one; walking notes lead there.
                int at = Math.Min(chords.Length - 1, (int)(place * chords.Length + 1e-6));
                // The last chord of a bar looks to the next bar, and the last bar looks to the
                // first, so a walking note also leads back round a loop.
                Chord next = at + 1 < chords.Length ? chords[at + 1] : _bars[(bar + 1) % _bars.Count].Chords[0];
                (string sign, float velocity, bool slid, bool muted) = Strip(signs[i]);
                // The first sign of a bar is a little stronger, and signs off the quarter beats a
                // little weaker: place 0.25 keeps its strength, 0.125 is multiplied by 0.95.
                velocity *= place == 0 ? 1.05f : place * 4 % 1 > 1e-6 ? 0.95f : 1f;
                velocity = Math.Min(1f, velocity * Dynamic(bar, place) * dice.Around(song.Human > 0f ? 0.04f : 0f));
                double late = dice.Swing() * song.Human / 1000 + part.Late / 1000;
                int[] pitches = Read(sign, chords[at], next, voicing);
                for (int n = 0; n < pitches.Length; n++)
                {
                    // An upward stroke reaches the last pitch first: with three pitches the delays
                    // are 22, 11 and 0 ms.
                    int order = sign == "^" ? pitches.Length - 1 - n : n;
                    double strum = sign is "^" or "v" ? order * StringGap : 0;
                    // A delay is taken off the length, so a late or strummed note still ends where
                    // its sign ends, unless its start was held at 0.
                    notes.Add(new Note(Math.Max(0, Time(bar, place) + late + strum), length - late - strum, pitches[n] + part.Transpose, velocity, slid, muted));
                    sounding++;
                }
            }
        }

        return notes;
    }

    /// <summary>Fails with the reason when nobody could play a sign.</summary>
    public static void Try(string sign)
    {
        if (sign is not ("-" or "."))
        {
            // The pitches are thrown away; only a FormatException from reading the sign matters
            // here.
            Chord any = Chord.Read("C7");
            Read(Strip(sign).Sign, any, any, new Voicing(48, 72, false));
        }
    }

    private static (string Sign, float Velocity, bool Slid, bool Muted) Strip(string sign)
    {
        float velocity = 0.74f;
        bool slid = false;
        bool muted = false;
        // Suffixes are taken from the end, and the last character is kept, so a lone 'v' or '?' is
        // never emptied. In '1!?' the '!' is read last and sets the velocity to 0.94.
        while (sign.Length > 1 && sign[^1] is '!' or '?' or '~' or 'x')
        {
            velocity = sign[^1] switch { '!' => 0.94f, '?' => 0.5f, _ => velocity };
            slid |= sign[^1] == '~';
            muted |= sign[^1] == 'x';
            sign = sign[..^1];
        }

        return (sign, velocity, slid, muted);
    }

    private static int[] Read(string sign, Chord chord, Chord next, Voicing voicing)
    {
        switch (sign[0])
        {
            case '*' or '^' or 'v':
                return voicing.Of(chord);
            case >= 'a' and <= 'd':
                int[] position = voicing.Of(chord);
                int finger = sign[0] - 'a';
                // Fingers beyond the chord go on an octave higher: with three notes, 'd' is finger
                // 3 and plays the first note plus 12.
                return [position[finger % position.Length] + finger / position.Length * 12];
            case '>':
                // Aims a half tone below the bass of the next chord; '<' comes from a half tone
                // above.
                return [voicing.Fit(voicing.Lowest(next.Bass) - 1)];
            case '<':
                return [voicing.Fit(voicing.Lowest(next.Bass) + 1)];
            case >= '1' and <= '8':
                // Only '1' follows the bass of a slash chord; the other steps count from the root.
                int root = voicing.Lowest(sign[0] == '1' ? chord.Bass : chord.Root);
                int pitch = root + sign[0] switch
                {
                    '1' => 0, '2' => 1, '3' => chord.Third, '5' => 7, '7' => chord.Seventh, '8' => 12, _ => throw new FormatException($"'{sign}' is no step of a chord"),
                };
                foreach (char octave in sign.AsSpan(1))
                {
                    pitch += octave == '\'' ? 12 : octave == ',' ? -12 : throw new FormatException($"'{sign}' is no step of a chord");
                }

                return [voicing.Fit(pitch)];
            default:
                return [.. sign.Split('+').Select(name => Pitches.Read(Strip(name).Sign))];
        }
    }

    private Bar? BarOf(SongPart part, int bar)
    {
        (_, Section section, HashSet<string> without, int place) = _bars[bar];
        // A part with fewer bars than the section repeats them: with 2 bars, place 5 plays the
        // second.
        return without.Contains(part.Name) || !section.Parts.TryGetValue(part.Name, out List<Bar>? bars) ? null : bars[place % bars.Count];
    }

    private float Dynamic(int bar, double place)
    {
        (_, Section section, _, int at) = _bars[bar];
        // A straight line across the section: from 0.6 to 1.0 over 4 bars, the start of the third
        // bar gets 0.8.
        return (float)(section.LoudAtStart + (section.LoudAtEnd - section.LoudAtStart) * (at + place) / section.Chords.Count);
    }

    /// <summary>When a place of a bar is played; the first sixteenth of each pair may be longer than the second.</summary>
    private double Time(int bar, double place)
    {
        double sixteenths = place * 16;
        double pair = Math.Floor(sixteenths / 2 + 1e-9);
        double within = sixteenths - pair * 2;
        // Swing is the share of a pair that its first sixteenth takes. At 0.5 nothing moves; at
        // 0.6 the second one starts at 1.2 sixteenths instead of 1, and the pair still ends at 2.
        double swung = within < 1 ? within * 2 * song.Swing : 2 * song.Swing + (within - 1) * 2 * (1 - song.Swing);
        return (bar + (pair * 2 + swung) / 16) * song.BarSeconds;
    }
}
