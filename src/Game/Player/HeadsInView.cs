using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Engine.Interface;

namespace Corvane.Game.Player;

/// <summary>Where the heads are in the picture of those who stand near, and the player's back: no sign lies on them.</summary>
public sealed class HeadsInView(Host host, UserInterface screen, IPlayerService players)
{
    /// <summary>Farther from the lens a face is smaller than any sign; nearer than this there is none.</summary>
    private const float Near = 10f, AtLens = 0.4f;

    /// <summary>Who is near is looked up again after so many seconds.</summary>
    private const double Looks = 0.25;

    /// <summary>In metres: the middle of a head above its joint, half its size with the hair, and the same of a back above the ground.</summary>
    private const float OverJoint = 0.11f, HalfHead = 0.19f, BackHeight = 1.2f, HalfBack = 0.3f;

    /// <summary>The player's own with his arms.</summary>
    private const float HalfPlayer = 0.42f;

    /// <summary>Whoever stands no farther behind the player than this is as large in the picture: his back stays free, too.</summary>
    private const float BesideHim = 0.3f;

    /// <summary>In interface units: how far a sign keeps off, and how much farther whoever passes has to be before it comes back, and how far a head moves under one that hangs still.</summary>
    private const float Gap = 8f, Steady = 24f, Nod = 20f;

    /// <summary>How fast it glides, and how long it stays where it was when there is room again.</summary>
    private const float Rate = 14f;
    private const double Patience = 0.6;

    /// <summary>In interface units: whoever has turned his view looks for the sign where its thing is now.</summary>
    private const float Turned = 120f;

    private readonly List<PersonFigure> _people = [];
    private readonly List<Spot> _spots = [];
    private double _looked = double.NegativeInfinity;
    private long _frame = -1;

    /// <summary>How far a sign is from its place, how high that is, and when it last had to be there.</summary>
    public struct Detour
    {
        internal float Away, At;
        internal Vector2 From;
        internal double NeededAt;
    }

    private readonly record struct Spot(Vector2 Middle, Vector2 Half, float Depth);

    /// <summary>How far a sign glides away from its place to lie on nobody: above them, or below where that is too high.</summary>
    /// <param name="middle">Measured from the picture's lower left corner, like the highest place it may have.</param>
    /// <param name="detour">Its own, from one picture to the next.</param>
    /// <param name="other">Another sign that it mustn't lie on.</param>
    public float PassBy(Vector2 middle, Vector2 half, float highest, ref Detour detour, Area other = default)
    {
        Look();
        _spots.Add(new Spot(other.Center, other.Size * 0.5f, 0f));
        float away = PassBy(middle, half, highest, ref detour);
        _spots.RemoveAt(_spots.Count - 1);
        return away;
    }

    /// <summary>How far a sign has to go aside where it can't rise over whoever hides its place: farther down it would hang on something else.</summary>
    /// <param name="aside">How far aside it is by now, from one picture to the next.</param>
    public float StepAside(Vector2 middle, Vector2 half, float highest, ref float aside, Area other = default)
    {
        Look();
        _spots.Add(new Spot(other.Center, other.Size * 0.5f, 0f));
        float wanted = 0f;
        if (Free(middle, half, 1f) > MathF.Max(highest, middle.Y))
        {
            float left = Free(middle, half, -Vector2.UnitX).X - middle.X, right = Free(middle, half, Vector2.UnitX).X - middle.X;
            wanted = right + left < (aside > 0f ? Turned : aside < 0f ? -Turned : 0f) ? right : left;
        }

        _spots.RemoveAt(_spots.Count - 1);
        aside = float.Lerp(aside, wanted, 1f - MathF.Exp(-Rate * host.Time.FrameTime));
        return wanted;
    }

    private float PassBy(Vector2 middle, Vector2 half, float highest, ref Detour detour)
    {
        half += new Vector2(MathF.Abs(detour.Away) > 1f ? Steady : 0f, 0f);
        float free = Free(middle, half, 1f);
        free = free > MathF.Max(highest, middle.Y) ? Free(middle, half, -1f) : free;
        float wanted = free - middle.Y, stays = middle.Y + detour.Away;
        if (wanted != 0f)
        {
            (detour.NeededAt, detour.From) = (host.Time.Now, middle);
            if ((detour.At - free) * MathF.Sign(wanted) is >= 0f and < Nod && Free(middle with { Y = detour.At }, half, 1f) == detour.At)
            {
                // Whoever runs nods with every step.
                return detour.Away = detour.At - middle.Y;
            }
        }
        else if (host.Time.Now - detour.NeededAt < Patience && Vector2.Distance(middle, detour.From) < Turned && stays <= highest && Free(middle with { Y = stays }, half, 1f) == stays)
        {
            // Whoever passes is followed by the next.
            wanted = detour.Away;
        }

        detour.Away = float.Lerp(detour.Away, wanted, 1f - MathF.Exp(-Rate * host.Time.FrameTime));
        detour.At = middle.Y + detour.Away;
        return detour.Away;
    }

    /// <summary>Whether something round in the world hides one of them.</summary>
    public bool IsHiddenBy(Vector3 place, float radius)
    {
        Look();
        Vector3 at = screen.ToScreen(place);
        float half = screen.ToScreen(place + Vector3.UnitY * radius).Y - at.Y;
        foreach (Spot spot in _spots)
        {
            if (at.Z > 0f && at.Z < spot.Depth && MathF.Abs(at.X - spot.Middle.X) < half + spot.Half.X && MathF.Abs(at.Y - spot.Middle.Y) < half + spot.Half.Y)
            {
                return true;
            }
        }

        return false;
    }

    private float Free(Vector2 middle, Vector2 half, float way) => Free(middle, half, Vector2.UnitY * way).Y;

    private Vector2 Free(Vector2 middle, Vector2 half, Vector2 way)
    {
        Vector2 along = Vector2.Abs(way), place = middle;
        for (int i = 0; i < _spots.Count; i++)
        {
            Spot spot = _spots[i];
            Vector2 off = spot.Half + half, apart = Vector2.Abs(place - spot.Middle);
            if (apart.X < off.X && apart.Y < off.Y)
            {
                // Past one it may lie on another, whom it has passed already.
                place = place * (Vector2.One - along) + spot.Middle * along + (off + new Vector2(Gap)) * way;
                i = -1;
            }
        }

        return place;
    }

    private void Look()
    {
        if (_frame == host.Time.FrameNumber)
        {
            return;
        }

        _frame = host.Time.FrameNumber;
        _spots.Clear();
        if (host.Cameras.Main is not { } camera)
        {
            return;
        }

        Vector3 eye = camera.View.Position;
        if (host.Time.Now - _looked > Looks)
        {
            _looked = host.Time.Now;
            _people.Clear();
            host.World.FindAll(_people);
            for (int i = _people.Count - 1; i >= 0; i--)
            {
                if (Vector3.DistanceSquared(_people[i].Transform.Position, eye) > Near * Near)
                {
                    _people.RemoveAt(i);
                }
            }
        }

        foreach (PersonFigure somebody in _people)
        {
            if (somebody is { IsDestroyed: false, IsActiveAndEnabled: true, Gone: < 0.5f, Presence: > 0.5f, Player: { } body })
            {
                Add(body.PointAt(Bone.Head, new Vector3(0f, OverJoint, 0f)), HalfHead);
                if (players.PlayerTransform is { } hero && Vector3.Dot(somebody.Transform.Position - hero.Position, camera.View.Forward) < BesideHim)
                {
                    Add(somebody.Transform.Position + Vector3.UnitY * BackHeight, HalfBack);
                }
            }
        }

        if (players.PlayerTransform is { } player)
        {
            Add(player.Position + Vector3.UnitY * BackHeight, HalfPlayer);
        }
    }

    private void Add(Vector3 place, float half)
    {
        Vector3 at = screen.ToScreen(place);
        if (at.Z > AtLens)
        {
            _spots.Add(new Spot(new Vector2(at.X, at.Y), new Vector2(screen.ToScreen(place + Vector3.UnitY * half).Y - at.Y), at.Z));
        }
    }
}
