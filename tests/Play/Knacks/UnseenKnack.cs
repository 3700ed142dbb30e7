using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Game.Quests.Watching;

namespace Corvane.Play.Knacks;

/// <summary>He has been told that it moves when nobody looks. He looks aside, since the camera stands behind him, and then walks on.</summary>
internal sealed class UnseenKnack(Wanderer player) : Knack<Unseen>(player)
{
    private const double EverySeconds = 12.0, StopsForSeconds = 7.0, LooksAsideForSeconds = 5.0;
    private const float RightAboveMetres = 4f;

    /// <summary>Where it would go may lie just there: next time he looks somewhere else.</summary>
    private static readonly float[] s_aside = [45f, -45f, 90f, -90f];

    public override bool Play(double now)
    {
        double turn = now % EverySeconds;
        if (turn >= StopsForSeconds || Game is not { IsStaredAt: true, Target: null } wandering)
        {
            return false;
        }

        Vector3 here = Player.Body!.Transform.Position;
        Vector3 off = Maths.Level(here - wandering.Transform.Position);
        if (off.Length() < RightAboveMetres)
        {
            // From there one can't look past it.
            Player.Turn(here + (off == Vector3.Zero ? Vector3.UnitZ : off) * 10f);
            Player.Grip.Set(Key.W, true);
            return true;
        }

        Player.Stand();
        Player.Turn(turn < LooksAsideForSeconds ? here + Vector3.Transform(here - wandering.Transform.Position, Maths.Turn(s_aside[(int)(now / EverySeconds) % s_aside.Length])) : wandering.Transform.Position);
        return true;
    }
}
