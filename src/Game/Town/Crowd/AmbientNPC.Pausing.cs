using Corvane.Engine;
using Corvane.Game.Social;

namespace Corvane.Game.Town.Crowd;

/// <content>Whoever stops at the end of his way does something there, and talks with whoever has come with him.</content>
public sealed partial class AmbientNPC
{
    /// <summary>So long he only stands who has stopped, or is held up; and so he goes over to something else.</summary>
    private const float BeforePastime = 0.5f, WhenHeldUp = 0.9f, IntoPastime = 0.5f, OutOfPastime = 0.3f;

    [Inject] private Company _waiting = null!;

    private Waiter? _waiter;
    private float _paused;

    private void Pause()
    {
        bool stands = _agent!.Velocity.LengthSquared() < SlowestStep * SlowestStep && _aside <= 0f && !_isTurning && Time.Now >= _listensUntil && !_umbrella.IsAlive();
        _paused = stands ? _paused + Time.FrameTime : 0f;
        if (!stands)
        {
            EndPause();
            return;
        }

        if (_paused < (Time.Now < (Leader?._until ?? _until) ? BeforePastime : WhenHeldUp) || _clips == null)
        {
            return;
        }

        _waiter ??= new Waiter(Host, _waiting, _clips);
        if (_waiter.Wait())
        {
            _clips.Play(_waiter.Clip!, IntoPastime);
        }

        if (_waiter.Partner is { } partner)
        {
            Face(partner);
        }
    }

    private void EndPause()
    {
        if (_waiter?.Clip is not { } clip)
        {
            return;
        }

        _waiter.Stop();
        if (Object.IsActive && Gait is { } walk && _clips?.IsPlaying(clip) == true)
        {
            _clips.Play(walk, OutOfPastime);
        }
    }
}
