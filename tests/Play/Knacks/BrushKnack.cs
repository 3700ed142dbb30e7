/*
 * Steers the brush of the first Scrubbing at work by mouse counts, worked out anew in each frame
 * from where the brush is and where it should go next.
 */
using System.Numerics;
using Corvane.Engine.Input;
using Corvane.Game.Quests.Washing;

namespace Corvane.Play.Knacks;

/// <summary>He leads a brush up and down wherever something is left.</summary>
internal sealed class BrushKnack(Wanderer player) : Knack(player)
{
    private const float MetresForCount = 0.0035f, MetresASecond = 1.7f, StrokeMetres = 0.3f;

    /// <summary>A stick has to be tilted far for the same pace.</summary>
    private const float ForStick = 10f;

    private readonly List<Scrubbing> _all = [];

    public override Urgency Urgency => Urgency.InPeace;

    public override bool Play(double now)
    {
        _all.Clear();
        Player.Host.World.FindAll(_all);
        if (_all.Find(static work => work.IsWorking) is not { } work)
        {
            return false;
        }

        Player.Work(now);
        // The stroke swings 0.3 m to either side of the target, but a dry or throwing brush goes
        // straight there. The remainder keeps the number small, so that the float sine stays
        // smooth.
        Vector2 way = work.Next + (work.IsDry || work.Throws ? Vector2.Zero : new Vector2(0f, StrokeMetres * MathF.Sin((float)(now % 1000.0) * 6f))) - work.Place;
        // Caps the pace: a frame of 0.02 s allows 0.034 m, about 10 counts. The 0.001 avoids
        // dividing by zero on the spot.
        way *= MathF.Min(1f, MetresASecond * Player.Host.Time.UnscaledFrameTime / MathF.Max(way.Length(), 0.001f));
        Player.Grip.MoveMouse(way / MetresForCount * (Player.Grip.IsPad ? ForStick : 1f));
        Player.Grip.Set(MouseButton.Left, work.Throws && work.CanThrow && Vector2.Distance(work.Next, work.Place) < StrokeMetres * 1.5f);
        return true;
    }
}
