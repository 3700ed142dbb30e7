/*
 * Turns one written song into stereo mixes, one for each variant and layer asked for. Mix picks
 * the players, Part takes each one's wave from a shared cache or has Play make it at a common
 * loudness, and Mix adds level, pan and room before Fold closes the loop. Several mixes may run at
 * once and share the cached waves, so LetGo has to wait until the last of them is done.
 */
using System.Collections.Concurrent;
using Corvane.ContentBuilder.Sound.Instruments;

namespace Corvane.ContentBuilder.Sound.Music;

/// <summary>Plays the parts of one song, each only once for all its variants, and mixes them.</summary>
internal sealed class SongPlayer(Song song, DrumKit drums)
{
    /// <summary>What rings on past the end and is laid over the beginning.</summary>
    private const float Tail = 6f;

    /// <summary>Parts that are played side by side: each takes a lot of memory.</summary>
    private const int AtOnce = 4;

    /// <summary>
    /// GetOrAdd may build two Lazy entries when threads meet on one key, but only the stored one is
    /// asked for its value, so Play runs once.
    /// </summary>
    private readonly ConcurrentDictionary<string, Lazy<Wave>> _parts = new();
    private readonly Arranger _arranger = new(song);

    /// <summary>
    /// Fixed when the player is made, so tempo and order must be complete by then: 8 bars at tempo
    /// 100 last 8 * 2.4 = 19.2 s.
    /// </summary>
    public int LoopFrames { get; } = (int)Math.Round(song.Seconds * Wave.Rate);

    public IEnumerable<SongPart> Players(SongVariant variant) => song.Parts.Values.Select(variant.Play).OfType<SongPart>();

    /// <summary>Mixes the players of one layer, or all with layer 0, in one room.</summary>
    public Wave Mix(SongVariant variant, int layer)
    {
        SongPart[] players = [.. Players(variant).Where(part => layer == 0 || part.Layer == layer)];
        int frames = LoopFrames + (int)(Tail * Wave.Rate);
        Wave dry = Wave.OfLength(frames);
        Wave sent = Wave.OfLength(frames);
        foreach (SongPart[] few in players.Chunk(AtOnce))
        {
            // Only fills the cache. The sums below are made on one thread, because all parts add
            // to the same two waves.
            Parallel.ForEach(few, part => Part(part));
            foreach (SongPart part in few)
            {
                Wave played = Part(part);
                if (played.Length == 0)
                {
                    continue;
                }

                // Cached parts lie at 0 LUFS, so the level alone gives the gain: -24 becomes
                // 0.063.
                float gain = MathF.Pow(10f, part.Level / 20f);
                (float left, float right) = Wave.Sides(part.Pan);
                dry.Add(played, 0, left * gain, right * gain);
                sent.Add(played, 0, left * gain * part.Verb * 0.01f, right * gain * part.Verb * 0.01f);
                if (!song.IsLayered && song.Variants.Count == 0)
                {
                    // Nobody else plays it.
                    played.LetGo();
                }
            }
        }

        Equaliser.HighPass(180).Apply(sent);
        // No extra tail is needed, since the sent wave already has room for it.
        Wave answer = new Room(song.Room.Decay, song.Room.Size, song.Room.Damp).Answer(sent, 0f);
        dry.Add(answer, 0, 1f, 1f);
        sent.LetGo();
        answer.LetGo();
        return song.EndsOnce ? dry : Fold(dry);
    }

    /// <summary>It won't be played again.</summary>
    public void LetGo()
    {
        // Asking an entry that was never used for its value would play the part just to drop it.
        foreach (Lazy<Wave> part in _parts.Values.Where(static part => part.IsValueCreated))
        {
            part.Value.LetGo();
        }

        _parts.Clear();
    }

    /// <summary>
    /// Level, pan and room share are missing because Mix applies them later: a variant that only
    /// changes the gain finds the same wave.
    /// </summary>
    private static string Key(SongPart part) => $"{part.Name} {part.Instrument} {part.Transpose}";

    private Wave Fold(Wave wave)
    {
        // Frame LoopFrames + 100 is added to frame 100, so the end rings on when the loop starts
        // again.
        for (int i = LoopFrames; i < wave.Length; i++)
        {
            wave.Left[i - LoopFrames] += wave.Left[i];
            wave.Right[i - LoopFrames] += wave.Right[i];
        }

        wave.Cut(LoopFrames);
        return wave;
    }

    /// <summary>One part at 0 LUFS while it plays.</summary>
    private Wave Part(SongPart part) => _parts.GetOrAdd(Key(part), _ => new Lazy<Wave>(() => Play(part))).Value;

    private Wave Play(SongPart part)
    {
        var dice = new Dice($"{song.Name} {part.Name}");
        Wave wave = Wave.OfLength(LoopFrames + (int)(Tail * Wave.Rate));
        if (part.IsDrums)
        {
            var turns = new Dictionary<string, int>();
            foreach (DrumStroke stroke in _arranger.Strokes(part, dice))
            {
                int turn = turns[stroke.Drum] = turns.GetValueOrDefault(stroke.Drum) + 1;
                int start = (int)(stroke.Time * Wave.Rate);
                if (start < LoopFrames)
                {
                    // Makes up for the step between the wanted velocity and the nearest one: 0.76
                    // against 0.8 would give 0.95.
                    float fine = stroke.Velocity / DrumKit.Nearest(stroke.Velocity);
                    wave.Add(drums.Stroke(stroke.Drum, stroke.Velocity, turn), start, fine, fine);
                }
            }

            wave.Cut(LoopFrames + (int)(Tail * Wave.Rate));
        }
        else
        {
            Instrument instrument = Instrument.Find(part.Instrument)!;
            List<Note> notes = _arranger.Notes(part, instrument, dice);
            if (notes.Count == 0)
            {
                // Mix knows a part without notes by this zero length.
                return new Wave();
            }

            instrument.Play(notes, wave, dice);
            if (part.Tone != 0f)
            {
                Equaliser.HighShelf(3500, part.Tone).Apply(wave);
            }
        }

        // A wave measured at -20 LUFS is multiplied by 10 and so reaches 0.
        wave.Scale(MathF.Pow(10f, -wave.Loud() / 20f));
        return wave;
    }
}
