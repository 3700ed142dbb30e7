using Corvane.Engine.Sound;

namespace Corvane.ContentBuilder.Sound.Music;

/// <summary>Records a song with all its variants: finished, or as layers that the game mixes.</summary>
/// <param name="make">Writes a file of this name, unless the song hasn't changed since it was written.</param>
/// <param name="isSparing">Mixes one at a time.</param>
internal sealed class SongRecorder(Song song, DrumKit drums, Action<string, Action<string>> make, bool isSparing)
{
    // Single layers have higher peaks than the finished mix.
    private const float LayerRoom = 0.45f;

    // A piece of three minutes needs so much while it is mixed.
    private const long BytesOfMix = 700_000_000;

    private const int MostMixes = 2;

    private static readonly SongVariant s_whole = new("");

    /// <summary>Mixes that have room beside each other.</summary>
    private readonly SemaphoreSlim _desks = new(isSparing ? 1 : (int)Math.Clamp(GC.GetGCMemoryInfo().TotalAvailableMemoryBytes / BytesOfMix, 1, MostMixes));

    private readonly SongPlayer _player = new(song, drums);
    private readonly SongVariant[] _variants = [s_whole, .. song.Variants];

    /// <summary>Rhythm songs are read as a whole and lie in a folder of their own.</summary>
    private string Home => song.EndsOnce ? "songs" : "music";

    private double BarFrames => song.BarSeconds * SoundFormat.Rate;

    public void Record()
    {
        RecordAll();
        _player.LetGo();
        Wave.ForgetRoom();
    }

    private void RecordAll()
    {
        if (song.IsLayered)
        {
            RecordLayers();
            return;
        }

        Parallel.ForEach(_variants, variant => make($"{Home}/{FileName(variant)}{SoundFile.Ending}", file =>
            AtDesk(() => Save(Master.Finish(_player.Mix(variant, 0), song.Loudness, song.Glue, !song.EndsOnce), file))));
        if (song.HasVersions)
        {
            make($"{Home}/{song.Name}{MusicScore.Ending}", new MusicScore(false, BarFrames, 1f, 1f, 1f, [.. _variants.Select(variant => FileName(variant) + SoundFile.Ending)]).Write);
        }
    }

    private static void Save(Wave mix, string file)
    {
        mix.Save(file);
        mix.LetGo();
    }

    private void AtDesk(Action mix)
    {
        _desks.Wait();
        try
        {
            mix();
        }
        finally
        {
            _desks.Release();
        }
    }

    private string FileName(SongVariant variant) => variant == s_whole ? song.Name + (song.HasVersions ? "-day" : "") : $"{song.Name}-{variant.Name}";

    private void RecordLayers()
    {
        int layers = song.Parts.Values.Max(part => part.Layer);
        var desk = new Lazy<(float Gain, float Makeup)>(SetUpDesk);
        List<Action> work = [], scores = [];
        foreach (SongVariant variant in _variants)
        {
            var tracks = new List<string>();
            for (int layer = 1; layer <= layers; layer++)
            {
                // A layer in which nobody changed is shared with the plain piece.
                int number = layer;
                bool isShared = variant != s_whole && Players(variant).SequenceEqual(Players(s_whole));
                string name = $"{FileName(isShared ? s_whole : variant)}-{layer}{SoundFile.Ending}";
                tracks.Add(name);
                if (!isShared)
                {
                    work.Add(() => make($"{Home}/{name}", file => AtDesk(() =>
                    {
                        float gain = desk.Value.Gain * LayerRoom;
                        Wave mix = _player.Mix(variant, number);
                        mix.Scale(gain);
                        Master.Hold(mix, 0.98f, true);
                        Save(mix, file);
                    })));
                }

                IEnumerable<SongPart> Players(SongVariant of) => _player.Players(of).Where(part => part.Layer == number);
            }

            scores.Add(() => make($"{Home}/{FileName(variant)}{MusicScore.Ending}", file =>
                new MusicScore(true, BarFrames, 1f / LayerRoom, song.Glue, desk.Value.Makeup, tracks).Write(file)));
        }

        // What a score names is there as soon as the score is.
        Parallel.ForEach(work, action => action());
        scores.ForEach(static action => action());
    }

    /// <summary>The levels at which all layers together are as loud as the song asks for.</summary>
    private (float Gain, float Makeup) SetUpDesk()
    {
        Wave mix = _player.Mix(s_whole, 0);
        float gain = MathF.Pow(10f, (song.Loudness - mix.Loud()) / 20f);
        mix.Scale(gain);
        var compressor = new Compressor(song.Glue);
        for (int i = 0; i < mix.Length; i++)
        {
            float now = compressor.Next(mix.Left[i], mix.Right[i]);
            mix.Left[i] *= now;
            mix.Right[i] *= now;
        }

        float makeup = MathF.Pow(10f, (song.Loudness - mix.Loud()) / 20f);
        mix.LetGo();
        return (gain, makeup);
    }
}
