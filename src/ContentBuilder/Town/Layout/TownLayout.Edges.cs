using System.Numerics;
using Corvane.ContentBuilder.Town.Plan;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Layout;

public sealed partial class TownLayout
{
    private const float EdgePiece = 2f, QuayHeight = 0.55f;

    /// <summary>From ground so little lower or higher one walks onto a deck.</summary>
    private const float DeckStep = 0.6f;

    public List<PlacedEdge> Edges { get; } = [];

    /// <summary>Whatever no line of the plan opens is closed: something stands where open ground ends, unless a house does already.</summary>
    private void PlaceEdges()
    {
        foreach (PlanLine line in Plan.All("fence"))
        {
            Vector2[] points = [.. line.Words.Skip(2).Select(text => TownPlan.Point(text, line))];
            for (int i = 1; i < points.Length; i++)
            {
                Pieces(points[i - 1], points[i], (a, b) => Edges.Add(new PlacedEdge(line.Words[1], a, b)));
            }
        }

        List<Vector2> gates = [.. Houses.Where(h => SetBack(h) > 0f).Select(Gate)];
        foreach (List<Vector2> contour in Kerb.Edges(Land.Open))
        {
            List<(Vector2 From, Vector2 To)> chords = [.. Chords(contour)];
            List<string?> kinds = [.. chords.Select(KindOf)];
            for (int i = 0; i < chords.Count; i++)
            {
                (Vector2 from, Vector2 to) = chords[i];
                Vector2 middle = (from + to) / 2f;
                if (kinds[i] is string kind)
                {
                    // A single piece of wall between two houses looks forgotten; a bush doesn't.
                    if (kind == "wall" && kinds[(i + 1) % kinds.Count] != kind && kinds[(i + kinds.Count - 1) % kinds.Count] != kind)
                    {
                        kind = "hedge";
                    }

                    bool gate = gates.Exists(g => (g - middle).Length() < EdgePiece * 0.5f);
                    Edges.Add(new PlacedEdge(kind, from, to, gate, kinds[(i + kinds.Count - 1) % kinds.Count] != kind));
                }
            }
        }
    }

    private string? KindOf((Vector2 From, Vector2 To) chord)
    {
        Vector2 along = Maths.Normalize(chord.To - chord.From);
        return Edge((chord.From + chord.To) / 2f, new Vector2(along.Y, -along.X));
    }

    private string? Edge(Vector2 at, Vector2 away)
    {
        if (MathF.Abs(at.X) > 249f || at.Y < -199f || at.Y > 291f)
        {
            return "wall";
        }

        if (Land.Water.Sample(at + away * 0.7f) < 0f)
        {
            return Land.At(at - away * 0.5f) > Land.WaterLevel + QuayHeight ? "chain" : null;
        }

        foreach (float distance in (ReadOnlySpan<float>)[0.3f, 0.6f, 1f, 1.4f])
        {
            Vector2 behind = at + away * distance;
            if (Occupied[behind] == Occupied.Building)
            {
                return DeckAt(behind) is { } deck && MathF.Abs(deck - Land.At(at)) < DeckStep ? null : PlacedEdge.House;
            }
        }

        // A wall would hide the house's own end wall: a hedge at its foot doesn't.
        foreach (float distance in (ReadOnlySpan<float>)[1.9f, 2.5f])
        {
            if (Occupied[at + away * distance] == Occupied.Building)
            {
                return "hedge";
            }
        }

        Vector2 inside = at - away * 0.6f;
        OpenGround? ground = Plan.Grounds.Find(g => g.Edge != null && g.Distance(inside) < 0f);
        return ground?.Edge ?? Plan.ChunkAt(at)?.Edge ?? "wall";
    }

    /// <summary>How far a house stands behind its front garden.</summary>
    public float SetBack(PlacedHouse house) => Plan.Styles[house.House.Style].Set;

    /// <summary>Where the path from a house's door meets the pavement.</summary>
    public Vector2 Gate(PlacedHouse house)
    {
        Vector3 at = house.Pose.Point(new Vector3(house.House.Width / 2f, 0f, -SetBack(house)));
        return new Vector2(at.X, at.Z);
    }

    /// <summary>Cuts a curved line into straight pieces of about the same length.</summary>
    private static IEnumerable<(Vector2 From, Vector2 To)> Chords(List<Vector2> line)
    {
        float length = 0f;
        for (int i = 1; i < line.Count; i++)
        {
            length += (line[i] - line[i - 1]).Length();
        }

        if (length < 0.4f)
        {
            yield break;
        }

        int count = Math.Max(1, (int)MathF.Round(length / EdgePiece));
        var route = new Route(line, false);
        for (int i = 0; i < count; i++)
        {
            yield return (route.At(length * i / count), route.At(length * (i + 1) / count));
        }
    }

    private static void Pieces(Vector2 from, Vector2 to, Action<Vector2, Vector2> piece)
    {
        int count = Math.Max(1, (int)MathF.Round((to - from).Length() / EdgePiece));
        for (int i = 0; i < count; i++)
        {
            piece(Vector2.Lerp(from, to, i / (float)count), Vector2.Lerp(from, to, (i + 1f) / count));
        }
    }
}
