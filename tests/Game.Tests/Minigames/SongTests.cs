/*
 * Checks the drum game from the making of its charts to the mark at the end. The generator's steps
 * are tested alone with small numbers. Then a whole song is played by keys while a Recording
 * listens to the mixer and compares the sharp rises in the sound with the notes of the chart.
 * Finally simulated players of different skill strike the drums directly, to hold the marks to
 * their ranges. In both kinds of play the test itself advances the frames, and the song's own time
 * decides when a stroke is due.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Game.Core.Audio;
using Corvane.Game.Core;
using Corvane.Game.Minigames.Songs;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Play;
using Xunit.Abstractions;

namespace Corvane.Game.Tests.Minigames;

public sealed class SongTests(ITestOutputHelper output)
{
    /// <summary>
    /// The index is the lane, so lane 0 is D and lane 3 is K.
    /// </summary>
    private static readonly Key[] s_drums = [Key.D, Key.F, Key.J, Key.K];

    /// <summary>
    /// The edges run from 1 to half the size by a constant factor and are rounded: for 1024 and 3
    /// bands the factor is 8, for 4 bands about 4.76. Where rounding would repeat an edge, it is
    /// pushed up by one until half the size is reached, and stays there, as the last case shows.
    /// </summary>
    [Theory]
    [InlineData(1024, 4, "1 5 23 108 512")]
    [InlineData(1024, 3, "1 8 64 512")]
    [InlineData(1024, 1, "1 512")]
    [InlineData(64, 40, "1 2 3 4 5 6 7 8 9 10 11 12 13 14 15 16 17 18 19 20 21 22 23 24 25 26 27 28 29 30 31 32 32 32 32 32 32 32 32 32 32")]
    public void Each_band_is_as_many_octaves_wide(int size, int bands, string edges) =>
        Assert.Equal(edges, string.Join(' ', RhythmBeatmapGenerator.BuildLogBandEdges(size, bands)));

    /// <summary>A stroke of lane 2 at 10 s, and the next one of that lane.</summary>
    [Theory]
    [InlineData(11.0f, 0f)]
    [InlineData(11.3f, 0.9f)]
    [InlineData(11.5f, 1.1f)]
    [InlineData(13.0f, 1.5f)]
    public void A_stroke_is_held_where_its_drum_rests_long_enough(float next, float held)
    {
        List<RhythmNoteData> notes = [new(10f, 2), new(10.5f, 1), new(next, 2)];
        // A gap of 1.3 s gives a hold of 0.9 s and one of 1.5 s gives 1.1 s, so 0.4 s stay free
        // before the next stroke. A gap of 3 s is cut to 1.5 s, and one of 1 s is too short for
        // any hold.
        List<RhythmNoteData> chart = RhythmBeatmapGenerator.ApplyHoldNotes(notes, new RhythmGameSO());
        Assert.Equal(held, chart[0].holdDuration, 0.001f);
        // The stroke at 10.5 s lies on another drum but within the hold, so it goes if there is a
        // hold and stays if there is none.
        Assert.Equal(held == 0f, chart.Exists(static note => note.time == 10.5f));
        Assert.Contains(chart, note => note.time == next);
    }

    [Fact]
    public void What_follows_too_closely_is_dropped_in_every_lane()
    {
        List<RhythmNoteData> notes = [new(1f, 0), new(1f, 3), new(1.2f, 1), new(1.35f, 2)];
        // The gap is measured from the last note that was kept. The notes at 1 s and 1.2 s are too
        // near the first, but 1.35 s is 0.35 s after it and stays, although the dropped one lies
        // only 0.15 s before.
        Assert.Equal([new(1f, 0), new(1.35f, 2)], RhythmBeatmapGenerator.EnforceMinGap(notes, 0.3f));
        // A buffer of zeros gives an empty chart and no error.
        Assert.Empty(RhythmBeatmapGenerator.Generate(new float[48000], 48000, new RhythmGameSO()));
    }

    /// <summary>The first song from the studio's stool to its mark and back, by keys; a quest counts it once.</summary>
    [Fact]
    public void Whoever_plays_a_song_gets_his_mark_and_stands_where_he_stood()
    {
        using OpenGame game = new OpenGame().InTheStreet();
        QuestManager quests = game.Host.Services.Resolve<QuestManager>()!;
        quests.RegisterDailyQuest(RuntimeQuest.FromDefinition(game.Host.Assets.Get<QuestSO>("D22")!, game.Host.Texts));
        game.Registry.SwitchScene(game.Place("Music_Studio"), 0, true, false, null);
        game.Until(() => game.IsPlayable && game.Registry.CurrentScene?.sceneName == "Music_Studio");
        PlayerManager player = game.Host.World.Find<PlayerManager>()!;
        RhythmGameTrigger drums = game.Host.World.Find<RhythmGameTrigger>()!;
        // He is set down at the drums so that E reaches them. His position is only kept a second
        // later, when he has come to rest.
        player.Teleport(drums.Transform.Position, Quaternion.Identity);
        game.Seconds(1.0);
        Vector3 stood = player.Transform.Position;
        Press(game, Key.E);
        game.Seconds(1.0);
        Press(game, Key.Enter);
        game.Until(() => game.Host.World.Find<RhythmGameManager>() is { IsPlaying: true });
        RhythmGameManager song = game.Host.World.Find<RhythmGameManager>()!;
        Assert.False(player.IsMovementEnabled);
        // The recording must begin before the first strokes, since it can only find what it has
        // heard.
        var recording = new Recording(game.Host);
        PlayAlong(game, song, 0f);
        Assert.InRange(recording.ShareOnBeat(song, 0f, 12f), 0.7f, 1f);
        // The end is measured as well as the beginning: a chart that slowly drifts from the sound
        // would be right in the first 12 s and wrong here.
        Assert.InRange(recording.ShareOnBeat(song, song.Config!.song!.Length - 14f, song.Config.song.Length), 0.7f, 1f);
        Assert.InRange(song.Accuracy, 0.95f, 1f);
        Assert.Equal(2, song.UnlockedCount);
        Assert.True(quests.IsQuestCompleted("D22"));
        game.Seconds(1.0);
        Press(game, Key.Escape);
        game.Seconds(0.5);
        Press(game, Key.Escape);
        game.Until(() => game.Host.World.Find<RhythmGameManager>() == null && game.IsPlayable);
        Assert.InRange(Vector3.Distance(stood, player.Transform.Position), 0f, 0.1f);
        Assert.Empty(game.Errors);
    }

    /// <summary>
    /// Model players: so many seconds beside the beat, and with so many strokes on the wrong drum. The masher rolls over all four, a
    /// quarter of it every so many seconds.
    /// </summary>
    [Fact]
    public void Who_listens_gets_a_better_mark_than_who_hammers()
    {
        using OpenGame game = new OpenGame().InTheStreet();

        // His own luck, whatever happens in the town meanwhile.
        var chance = new Random(11);
        Assert.InRange(PlayModel(0.08f, 0.16f), 0.6f, 0.9f);
        Assert.InRange(PlayModel(0.045f, 0.05f), 0.85f, 0.97f);
        Assert.InRange(PlayModel(0.024f, 0.01f), 0.95f, 1f);
        // Zero for beside calls for the masher. His upper limit of 0.69 lies below what the second
        // and third players must reach.
        Assert.InRange(PlayModel(0f, 0f), 0.4f, 0.69f);

        float PlayModel(float beside, float wrong)
        {
            const float Roll = 0.04f;
            game.Service<Screens>().Open(Screens.Songs, "ombak");
            game.Until(() => game.Host.World.Find<RhythmGameManager>() is { IsPlaying: true });
            RhythmGameManager song = game.Host.World.Find<RhythmGameManager>()!;
            var strokes = new List<(float At, int Lane, bool IsEnd)>();
            foreach (RhythmNoteData note in song.Chart)
            {
                // An even spread of 1.7 times a value to both sides has about that value as its
                // standard deviation. With 0.08 the strokes fall up to 0.136 s early or late.
                float at = note.time + beside * Between(-1.7f, 1.7f);
                int lane = Between(0f, 1f) < wrong ? (note.lane + 1) % s_drums.Length : note.lane;
                strokes.Add((at, lane, false));
                // The drum is let go 0.1 s after the hold ends, and on the lane that was struck,
                // even if it was the wrong one.
                strokes.Add((at + note.holdDuration + 0.1f, lane, true));
            }

            if (beside <= 0f)
            {
                // The masher ignores the chart. Stroke i falls at i times 0.04 s on lane i % 4 and
                // ends when the next one begins, so every drum is struck again after 0.16 s.
                strokes = [.. Enumerable.Range(0, (int)(song.Config!.song!.Length / Roll)).SelectMany(i => new[] { (i * Roll, i % s_drums.Length, false), ((i + 1) * Roll, i % s_drums.Length, true) })];
            }

            // The random shifts and the releases put the list out of order, and the loop below
            // only looks at its head. Sort does not keep the order of equal times, but the
            // masher's release and next stroke at one moment are on different lanes.
            strokes.Sort(static (a, b) => a.At.CompareTo(b.At));
            // Each frame gives all strokes that have come due, so they arrive up to about a frame
            // late.
            for (int next = 0; song.IsPlaying; game.Host.Frame(1.0 / 60.0))
            {
                for (; next < strokes.Count && strokes[next].At <= song.SongTime; next++)
                {
                    if (strokes[next].IsEnd)
                    {
                        song.LetGo(strokes[next].Lane);
                    }
                    else
                    {
                        song.Strike(strokes[next].Lane);
                    }
                }
            }

            output.WriteLine($"{beside * 1000f:0} ms beside: {song.Accuracy * 100f:0} %, {RhythmGameManager.GetGrade(song.Accuracy)}, {song.Score} points");
            song.ExitGame();
            game.Until(() => game.IsPlayable);
            // The accuracy is read once more after leaving, so the manager has to keep it beyond
            // ExitGame.
            return song.Accuracy;
        }

        float Between(float least, float most) => least + chance.NextSingle() * (most - least);
    }

    private static void Press(OpenGame game, Key key)
    {
        game.Host.Devices.Set(key, true);
        game.Seconds(0.1);
        game.Host.Devices.Set(key, false);
        game.Seconds(0.1);
    }

    /// <summary>Strikes each note so many seconds late, and holds the long ones.</summary>
    private static void PlayAlong(OpenGame game, RhythmGameManager song, float late)
    {
        int next = 0;
        // For each lane the song time at which its key is let go; zero means that nothing is held.
        float[] until = new float[s_drums.Length];
        for (; song.IsPlaying; game.Host.Frame(1.0 / 60.0))
        {
            for (int lane = 0; lane < until.Length; lane++)
            {
                if (until[lane] > 0f && song.SongTime >= until[lane])
                {
                    until[lane] = 0f;
                    game.Host.Devices.Set(s_drums[lane], false);
                }
            }

            for (; next < song.Chart.Count && song.Chart[next].time + late <= song.SongTime; next++)
            {
                RhythmNoteData note = song.Chart[next];
                game.Host.Devices.Set(s_drums[note.lane], true);
                // A short note holds its key for 0.08 s, a long one 0.05 s beyond its end: 0.9 s
                // becomes 0.95 s. The time counts from the actual stroke, not from the note.
                until[note.lane] = song.SongTime + MathF.Max(0.08f, note.holdDuration + 0.05f);
            }
        }
    }

    /// <summary>What comes out of the loudspeakers, without the player's own strokes.</summary>
    private sealed class Recording
    {
        /// <summary>
        /// At 48000 samples a second a window is 96 samples or 2 ms, and a length is 384 samples or
        /// 8 ms.
        /// </summary>
        private const int Rate = 48000, Window = Rate / 500, Length = 4 * Window;
        /// <summary>
        /// Seconds: how far to both sides of a note the rise is looked for, and how near it must be
        /// to count.
        /// </summary>
        private const double Around = 0.06, Near = 0.02;

        private readonly List<float> _heard = [];
        /// <summary>
        /// The sound clock at the first sample, which turns song times into places in the
        /// recording.
        /// </summary>
        private readonly double _from;

        public Recording(Host host)
        {
            // With this volume at zero the player's strokes stay out of the recording; they would
            // otherwise be found in place of the song's.
            host.Services.Resolve<AudioManager>()!.Volume(1, 0f);
            _from = host.Sound.Clock;
            host.Sound.Mixer.Recorder += stereo =>
            {
                // Left and right samples alternate, so each pair is added up to one.
                for (int i = 0; i < stereo.Length; i += 2)
                {
                    _heard.Add(stereo[i] + stereo[i + 1]);
                }
            };
        }

        /// <summary>How many of the notes of a stretch cross the line within 20 ms of the moment at which it suddenly grows louder.</summary>
        public float ShareOnBeat(RhythmGameManager song, float from, float to)
        {
            RhythmNoteData[] notes = [.. song.Chart.Where(note => note.time >= from && note.time <= to)];
            // An empty stretch would otherwise end in a division by zero.
            Assert.NotEmpty(notes);
            // Lane 0 is looked for in the deep sound, the others in the high. A note without any
            // rise gives NaN, and since no comparison with NaN is true, it counts as missed.
            return (float)notes.Count(note => Math.Abs(FindStroke(song.StartsAt + note.time - _from, note.lane == 0)) <= Near) / notes.Length;
        }

        /// <summary>Seconds from a moment to the sharpest rise around it.</summary>
        private double FindStroke(double at, bool isDeep)
        {
            (double found, float most) = (double.NaN, 0f);
            for (double time = at - Around; time <= at + Around; time += (double)Window / Rate)
            {
                int middle = (int)(time * Rate);
                // Compares the 8 ms from this moment on with the 8 ms before it, which is greatest
                // where a stroke sets in.
                float rise = Loudness(middle, isDeep) - Loudness(middle - Length, isDeep);
                if (rise > most)
                {
                    (found, most) = (time - at, rise);
                }
            }

            return found;
        }

        /// <summary>Of the bass drum, or of all that is higher.</summary>
        private float Loudness(int from, bool isDeep)
        {
            float sum = 0f;
            // Starts at 1 because the high sound needs the sample before, and stops at the end of
            // what was heard, so a stretch outside the recording is silent and does not throw.
            for (int i = Math.Max(1, from); i < Math.Min(_heard.Count, from + Length); i++)
            {
                // The difference of two neighbouring samples is small for slow waves and large for
                // fast ones, so it takes most of the bass away.
                float heard = isDeep ? _heard[i] : _heard[i] - _heard[i - 1];
                sum += heard * heard;
            }

            return MathF.Sqrt(sum);
        }
    }
}
