using Corvane.Engine;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Talk.Staging;

/// <summary>Something on wheels that leaves as soon as it is seen.</summary>
public sealed class DrivesOff : Component
{
    /// <summary>Metres a second, and how many it gains in each.</summary>
    public float fastest = 6f, gain = 1.2f;
    public string sound = "";

    [Inject] private AudioManager _audio = null!;

    private float _speed;

    protected override void OnStart()
    {
        if (sound.Length > 0)
        {
            _audio.PlaySFXAtPosition(sound, Transform.Position);
        }
    }

    protected override void OnFrame()
    {
        _speed = MathF.Min(fastest, _speed + gain * Time.FrameTime);
        Transform.Position += Transform.Forward * (_speed * Time.FrameTime);
    }
}
