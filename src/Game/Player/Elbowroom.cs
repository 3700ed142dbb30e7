using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Game.Core;

namespace Corvane.Game.Player;

/// <summary>Whoever is put somewhere, after a talk or a journey, stands neither in anybody nor in anything.</summary>
public sealed class Elbowroom(Host host)
{
    /// <summary>Nearer than this two bodies are in each other.</summary>
    private const float Apart = 0.6f;

    private const float Step = 0.35f, Farthest = 2.5f, Beside = 0.3f, Chest = 0.9f, Knees = 0.45f, Wide = 0.22f;
    private const int Sides = 12;

    /// <summary>Also parked motorcycles, and what lies about.</summary>
    private const int Solid = Layers.Closed | (1 << Layers.Prop);

    private readonly List<PersonFigure> _others = [];

    /// <returns>The place itself, or the nearest free one; the place itself as well where everything is full.</returns>
    public Vector3 Near(Vector3 place, Transform who)
    {
        _others.Clear();
        host.World.FindAll(_others);
        _others.RemoveAll(other => other.Object.IsDestroyed || Maths.Level(other.Transform.Position - place).Length() > Farthest + Apart || IsOwn(other.Transform, who));
        if (IsFree(place) || !host.Navigation.Nearest(place, Farthest, out Vector3 start))
        {
            return place;
        }

        for (float radius = Step; radius <= Farthest; radius += Step)
        {
            for (int i = 0; i < Sides; i++)
            {
                Vector3 aside = place + Vector3.Transform(Vector3.UnitZ * radius, Maths.Turn(who.Yaw + 360f * i / Sides));
                if (host.Navigation.Nearest(aside, Beside, out Vector3 ground) && IsFree(ground) && host.Navigation.CanReach(start, ground)
                    && IsOpen(start + Vector3.UnitY * Chest, ground - start) && IsOpen(start + Vector3.UnitY * Knees, ground - start))
                {
                    return ground;
                }
            }
        }

        return place;
    }

    private bool IsFree(Vector3 place)
    {
        foreach (PersonFigure other in _others)
        {
            if (Vector3.Distance(other.Transform.Position, place) < Apart)
            {
                return false;
            }
        }

        return !host.Physics.TouchesSphere(place + Vector3.UnitY * Chest, Wide, Solid) && !host.Physics.TouchesSphere(place + Vector3.UnitY * Knees, Wide, Solid);
    }

    /// <summary>Nobody finds himself behind a counter or beyond a fence.</summary>
    private bool IsOpen(Vector3 from, Vector3 way) => Maths.Level(way) is var there && !host.Physics.Ray(from, Maths.Normalize(there), there.Length(), Layers.Closed, out _);

    private static bool IsOwn(Transform? part, Transform who)
    {
        while (part != null && part != who)
        {
            part = part.Parent;
        }

        return part == who;
    }
}
