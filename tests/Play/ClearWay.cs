using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.Play;

/// <summary>Somebody who sees where he goes keeps a metre from walls and posts where there is room, and goes round people.</summary>
internal sealed class ClearWay(Host host)
{
    private const double Between = 0.2;

    /// <summary>So many metres he would like to have beside him, and so far ahead he looks. Nearer to where he wants to be he goes straight there.</summary>
    private const float Room = 0.9f, Ahead = 3.6f, Step = 1.2f, Near = 2.2f;

    /// <summary>What a wall in the way costs, one beside it, somebody there, and each degree off the way or off the last one.</summary>
    private const float ForWall = 4f, ForEdge = 1.2f, ForSomebody = 2.5f, ForDegree = 0.014f, ForNewDegree = 0.008f;

    private static readonly float[] s_turns = [0f, 10f, -10f, 20f, -20f, 32f, -32f, 46f, -46f, 62f, -62f];

    private readonly List<PersonFigure> _people = [];
    private double _next;
    private float _turn;

    /// <summary>Where to go now on the way there.</summary>
    public Vector3 Find(Transform own, Vector3 to)
    {
        Vector3 here = own.Position, way = Maths.Level(to - here);
        float left = way.Length();
        if (left < Near)
        {
            _turn = 0f;
            return to;
        }

        if (host.Time.RealNow >= _next)
        {
            _next = host.Time.RealNow + Between;
            _people.Clear();
            host.World.FindAll(_people);
            _people.RemoveAll(person => !person.IsActiveAndEnabled || Vector3.Distance(person.Transform.Position, here) > Ahead + Room || IsPart(person.Transform, own));
            float least = float.MaxValue, best = 0f;
            foreach (float turn in s_turns)
            {
                float fault = Fault(here, Vector3.Transform(way / left, Maths.Turn(turn)), MathF.Min(Ahead, left)) + ForDegree * MathF.Abs(turn) + ForNewDegree * MathF.Abs(turn - _turn);
                (least, best) = fault < least ? (fault, turn) : (least, best);
            }

            _turn = best;
        }

        return here + Vector3.Transform(way, Maths.Turn(_turn));
    }

    private float Fault(Vector3 here, Vector3 ahead, float far)
    {
        float fault = 0f;
        for (float along = Step; along <= far; along += Step)
        {
            Vector3 there = here + ahead * along;
            if (!host.Navigation.IsStraight(here, there, out Vector3 end))
            {
                return fault + ForWall * (1f + (far - Maths.Level(end - here).Length()) / far);
            }

            fault += host.Navigation.NearestEdge(end, Room, out float gap, out _, out _) ? ForEdge * (1f - gap / Room) : 0f;
            foreach (PersonFigure person in _people)
            {
                fault += ForSomebody * MathF.Max(0f, 1f - Maths.Level(person.Transform.Position - there).Length() / Room);
            }
        }

        return fault;
    }

    private static bool IsPart(Transform? part, Transform whole)
    {
        while (part != null && part != whole)
        {
            part = part.Parent;
        }

        return part != null;
    }
}
