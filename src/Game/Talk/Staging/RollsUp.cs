using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Talk.Staging;

/// <summary>A shutter that somebody pulls up as soon as it is seen, squeaking. It hangs by its upper edge.</summary>
public sealed class RollsUp : Component
{
    private const float BetweenSqueaks = 0.55f;

    public float seconds = 3f;

    /// <summary>The share that still hangs out of its box at the end.</summary>
    public float rest = 0.06f;

    public string sound = "ShutterDown";

    [Inject] private AudioManager _audio = null!;

    private float _passed, _squeaksAt;

    protected override void OnEnable() => (_passed, _squeaksAt) = (0f, 0f);

    protected override void OnFrame()
    {
        if (_passed >= seconds)
        {
            return;
        }

        if (_passed >= _squeaksAt)
        {
            _squeaksAt += BetweenSqueaks;
            _audio.PlaySFXAtPosition(sound, Transform.Position);
        }

        _passed += Time.FrameTime;
        float share = Maths.SmoothStep(0f, 1f, Maths.Clamp01(_passed / seconds));
        Transform.LocalScale = new Vector3(1f, Maths.Lerp(1f, rest, share), 1f);
    }
}
