using Corvane.Engine;
using Corvane.Engine.Sound;

namespace Corvane.Game.Core.Audio;

/// <summary>Lets a piece of music that has versions for the times of the day follow the clock.</summary>
public sealed class MusicHours : Component
{
    // The build records the plain piece first, then the versions in the order of the score.
    private const int Afternoon = 1, Morning = 2, Evening = 3, Night = 4;

    [Inject] private AudioManager _audio = null!;
    [Inject] private TimeManager _time = null!;

    protected override void OnFrame()
    {
        if (_audio.GetCurrentMusic() is MusicClip { HasVersions: true } music)
        {
            music.Shown = _time.CurrentTimeOfDay switch
            {
                TimeOfDay.Morning => Morning,
                TimeOfDay.Evening => Evening,
                TimeOfDay.Night => Night,
                _ => Afternoon,
            };
        }
    }
}
