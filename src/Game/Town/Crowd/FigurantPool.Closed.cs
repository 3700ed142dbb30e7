using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Navigation;

namespace Corvane.Game.Town.Crowd;

/// <content>Ground that nobody walks over for a while: people wait before it, lose patience and turn round.</content>
public sealed partial class FigurantPool
{
    private const float Step = 0.6f;

    private readonly List<(Vector3 Place, float Radius)> _closed = [];

    public void Close(Vector3 place, float radius) => _closed.Add((place, radius));

    public void OpenAll() => _closed.Clear();

    public bool IsClosedAhead(AmbientNPC person)
    {
        if (_closed.Count == 0)
        {
            return false;
        }

        Vector3 at = person.Transform.Position, ahead = person.Transform.Forward;
        foreach ((Vector3 place, float radius) in _closed)
        {
            Vector3 way = Maths.Level(place - at);
            if (Vector3.Dot(way, ahead) > 0f && (way - ahead * Step).LengthSquared() < radius * radius)
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>Passers-by go round a scene, and round the way to its camera. Whoever stood there is elsewhere after the first cut.</summary>
    public void MakeRoom(IReadOnlyList<Vector3> marks, Vector3 towardsCamera)
    {
        const float Person = 1.7f, Way = 1.3f;
        Vector3 middle = Vector3.Zero;
        foreach (Vector3 mark in marks)
        {
            Close(mark, Person);
            middle += mark / marks.Count;
        }

        for (float before = 1.5f; before < 5f; before += 1.2f)
        {
            Close(middle + towardsCamera * before, Way);
        }

        // Close behind somebody's head another one looks like his second.
        for (float behind = 1.6f; behind < 4f; behind += 1.2f)
        {
            Close(middle - towardsCamera * behind, Way);
        }

        ClearClosed(middle, towardsCamera);
        ClearSeats(marks, towardsCamera);
    }

    /// <summary>Whoever sits, leans or chats where somebody of the scene has his mark, or his head behind that one's, goes home with his company.</summary>
    private void ClearSeats(IReadOnlyList<Vector3> marks, Vector3 towardsCamera)
    {
        for (int i = _out.Count - 1; i >= 0; i--)
        {
            if (i < _out.Count && _out[i].Person is { IsPinned: true, PinnedAnchor: { } seat } sitting && seat is not PoseAnchor { isStall: true } && IsInScene(sitting.Transform.Position, marks, towardsCamera))
            {
                for (int one = _out.Count - 1; one >= 0; one--)
                {
                    if (_out[one].Person.PinnedAnchor == seat)
                    {
                        SendHome(one);
                    }
                }
            }
        }
    }

    private static bool IsInScene(Vector3 place, IReadOnlyList<Vector3> marks, Vector3 towardsCamera)
    {
        const float Elbows = 1f, Behind = 2.2f, Head = 0.5f;
        foreach (Vector3 mark in marks)
        {
            Vector3 way = Maths.Level(place - mark);
            float behind = -Vector3.Dot(way, towardsCamera);
            if (way.Length() < Elbows || (behind > 0f && behind < Behind && (way + towardsCamera * behind).Length() < Head))
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>Nobody sits down in the middle of a scene.</summary>
    private bool IsClosed(Vector3 place)
    {
        foreach ((Vector3 closed, float radius) in _closed)
        {
            if (Vector3.DistanceSquared(closed, place) < radius * radius)
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>Puts whoever walks on closed ground elsewhere, behind a point if there is room. Only for moments in which nobody sees it.</summary>
    public void ClearClosed(Vector3 middle, Vector3 behind)
    {
        foreach (Figurant figurant in _out)
        {
            Vector3 at = figurant.Person.Transform.Position;
            if (!figurant.Person.IsPinned && _closed.Exists(closed => Vector3.Distance(closed.Place, at) < closed.Radius) && figurant.Person.Get<NavigationAgent>() is { } agent)
            {
                SendAway(agent, middle, behind);
            }
        }
    }

    private void SendAway(NavigationAgent agent, Vector3 middle, Vector3 behind)
    {
        foreach (float far in (float[])[9f, 12f, 16f])
        {
            foreach (float turn in (float[])[0f, 35f, -35f, 70f, -70f, 110f, -110f])
            {
                Vector3 place = middle + Vector3.Transform(behind, Maths.Turn(turn)) * far;
                if (Host.Navigation.Nearest(place, 2f, out Vector3 ground) && !IsSomebodyAt(ground, Step) && agent.Warp(ground))
                {
                    return;
                }
            }
        }
    }
}
