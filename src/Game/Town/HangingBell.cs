using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Game.Things;

namespace Corvane.Game.Town;

/// <summary>Swings to and fro for a while after somebody has pulled the rope.</summary>
public sealed class HangingBell : Component
{
    /// <summary>How far one strong pull swings it, how often in a second, and how soon half of it is gone.</summary>
    private const float PullDegrees = 42f, SwingsASecond = 0.6f, HalfLifeSeconds = 2f;
    private const float RestsBelowDegrees = 0.4f, LongestStep = 0.1f;
    private const float Pace = SwingsASecond * MathF.Tau;

    /// <summary>Without it a bell says nothing.</summary>
    public SceneObject? tongue;

    private float _speed;

    public bool HasTongue => tongue is { ActiveSelf: true };

    /// <summary>How far out of its rest it hangs now, in degrees.</summary>
    public float Lean { get; private set; }

    /// <summary>How far it swings out now.</summary>
    public float Reach => MathF.Sqrt(Lean * Lean + _speed * _speed / (Pace * Pace));

    /// <summary>Whether it swings the way that the rope pulls, so that a pull helps.</summary>
    public bool IsComing => _speed >= 0f;

    /// <param name="thing">What strikes from now on: a thing for hands, or nothing.</param>
    public void Hang(string thing)
    {
        if (thing.Length > 0 && tongue?.Get<MeshRenderer>() is { } shape && Host.Services.Resolve<HandThings>() is { } things)
        {
            shape.Meshes = [things.MeshOf(thing)];
        }

        tongue?.SetActive(thing.Length > 0);
    }

    public void Pull() => _speed += PullDegrees * Pace;

    /// <param name="degrees">So far it swings out from now on, or farther if it does already.</param>
    public void SwingOut(float degrees) => _speed = Pace * MathF.Sqrt(MathF.Max(degrees * degrees, Reach * Reach) - Lean * Lean);

    protected override void OnFrame()
    {
        if (_speed == 0f && Lean == 0f)
        {
            return;
        }

        float time = MathF.Min(Time.FrameTime, LongestStep);
        _speed -= (Lean * Pace * Pace + _speed * 2f * MathF.Log(2f) / HalfLifeSeconds) * time;
        Lean += _speed * time;
        if (Reach < RestsBelowDegrees)
        {
            (Lean, _speed) = (0f, 0f);
        }

        Transform.LocalRotation = Maths.Turn(0f, Lean);
    }
}
