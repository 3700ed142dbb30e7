using System.Collections;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Combat.Blows;

/// <content>The moment in which somebody who falls meets the ground.</content>
public sealed partial class FighterBody
{
    /// <summary>How high the hips of somebody are who lies, and the longest time until then.</summary>
    private const float LyingHips = 0.4f, LongestFall = 3f;

    [Inject] private AudioManager _audio = null!;
    [Inject] private ICombatModeService _fights = null!;

    private readonly RepeatedRoutine _landing;

    private bool _isOnGround;

    /// <summary>Also when somebody else throws him.</summary>
    private bool MayLand => IsDown || State == FighterState.Paired;

    private void WatchFall()
    {
        if (!MayLand)
        {
            _isOnGround = false;
        }
        else if (!_isOnGround && _clips != null && !_landing.IsRunning)
        {
            _landing.Start();
        }
    }

    private IEnumerable Land()
    {
        for (float elapsed = 0f; elapsed < LongestFall && MayLand; elapsed += Time.FrameTime)
        {
            if (_clips!.SocketOf(Bone.Hips).Transform.Position.Y - Transform.Position.Y < LyingHips)
            {
                _isOnGround = true;
                _audio.PlaySFXAtPosition("Drop", Transform.Position);
                yield break;
            }

            // Only then the body lies as one sees it.
            yield return Wait.EndOfFrame;
        }
    }
}
