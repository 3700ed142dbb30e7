using Corvane.Engine.Sound;

namespace Corvane.Play.Listening;

/// <summary>Notes the name of each sound once it can be heard: some begin in silence and swell.</summary>
internal sealed class HeardNames
{
    private readonly HashSet<string> _heard = [];
    private readonly List<StartedSound> _silent = [];

    public HeardNames(SoundMixer mixer) => mixer.Started += Begin;

    public IReadOnlySet<string> All => _heard;

    /// <summary>Called now and then, at least twice a second.</summary>
    public void Look() => _silent.RemoveAll(sound => !sound.Channel.IsPlaying || sound.Channel.Clip != sound.Clip || Note(sound));

    private void Begin(StartedSound sound)
    {
        if (!Note(sound))
        {
            _silent.Add(sound);
        }
    }

    private bool Note(StartedSound sound)
    {
        bool isHeard = sound.Channel.Loudness * sound.Volume > 0f;
        if (isHeard)
        {
            _heard.Add(SoundDiary.NameOf(sound.Clip));
        }

        return isHeard;
    }
}
