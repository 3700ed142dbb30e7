using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Quests.Washing;

/// <summary>
/// What lies over a wall: whitewash, or paint that has gone pale. It is made of small flakes, and where a brush passes they
/// grow wet, then thin, and fall. Places are metres from the foot of the wall's middle, x to the right of whoever looks at it.
/// </summary>
public sealed class Coat : Component
{
    /// <summary>What is left of a flake when it looks wet, and how small it becomes before it falls.</summary>
    private const float Wet = 0.75f, Smallest = 0.3f;

    /// <summary>Flakes overlap so far that nothing shows between them, and each lies a hair above the one before.</summary>
    private const float Overlap = 1.5f, Layer = 0.0006f;

    private const int LayerCount = 7;

    /// <summary>What a flake looks like, and how many metres that is across.</summary>
    public string mesh = "";
    public float meshSize = 1f;

    /// <summary>The field that it covers, and how far apart its flakes lie.</summary>
    public Vector2 size;
    public float spacing = 0.2f;

    /// <summary>How high the field begins, and whether it is a disc.</summary>
    public float foot;
    public bool isRound;

    /// <summary>Instead of a whole field: only where somebody has painted.</summary>
    public List<CoatStroke> strokes = [];

    /// <summary>Of how many flakes a stroke is made.</summary>
    [AtLeast(1)] public int pieces = 8;

    /// <summary>Whether the next stroke shows only when the one before is gone.</summary>
    public bool inTurn;

    public Color dry = Color.White, wet = Color.White;

    /// <summary>How light it is; flakes that are small as things come out dark. And how much darker its darkest streaks are: paint that was put on by hand, or more than once.</summary>
    public float lightness = 1f, streaks;

    /// <summary>How much of the field it covers, in patches.</summary>
    public float cover = 1f;

    /// <summary>Where it lies thicker than elsewhere: how many patches, and how much longer they take.</summary>
    public int thickPatches;
    public float thickness = 2f;

    /// <summary>What is left of a flake when it begins to shrink. With 1 the first stroke already lets through what is below.</summary>
    public float thin = 0.45f;

    /// <summary>The seconds in which it rises from the foot of the wall, as foam does.</summary>
    public float risesFor;

    /// <summary>Seen until the first flake falls.</summary>
    public SceneObject? whole;

    private readonly List<Flake> _flakes = [];
    private readonly MaterialValues[] _dry = [new(), new(), new(), new()];
    private readonly MaterialValues _wet = new();
    private float _fallen, _worn, _risen;
    private int _laid, _turn;

    private sealed class Flake(Vector2 place, float thickness, MeshRenderer look, Vector3 size, int turn)
    {
        public readonly MaterialValues? Dry = look.Override;
        public readonly int Turn = turn;
        public readonly Vector2 Place = place;
        public readonly float Thickness = thickness;
        public readonly MeshRenderer Look = look;
        public readonly Vector3 Size = size;
        public float Left = 1f;
    }

    /// <summary>How much of it is gone, from 0 to 1. What is half worn off counts half.</summary>
    public float Gone => _flakes.Count == 0 ? 0f : _fallen >= _flakes.Count ? 1f : _worn / _flakes.Count;

    /// <summary>How much of the wall is bare, from 0 to 1.</summary>
    public float Bare => _flakes.Count == 0 ? 0f : _fallen / _flakes.Count;

    public int Count => _flakes.Count;

    /// <summary>Whether anybody sees what is left of it.</summary>
    public bool IsSeen
    {
        get;
        set
        {
            field = value;
            Show(whole is not { IsActive: true });
        }
    } = true;

    public int Fallen => (int)_fallen;

    /// <summary>The nearest place that belongs to a disc; a wall has no end where a brush would fall off.</summary>
    public Vector2 Keep(Vector2 place)
    {
        Vector2 middle = new(0f, foot + size.Y * 0.5f), off = place - middle;
        float most = size.X * 0.5f;
        return isRound && off.Length() > most ? middle + off * (most / off.Length()) : place;
    }

    /// <summary>Takes off what lies on a brush's way.</summary>
    /// <param name="strength">How much of a thin flake one metre of brushing takes.</param>
    /// <returns>How many flakes have fallen.</returns>
    public int Rub(Vector2 from, Vector2 to, float radius, float strength)
    {
        float way = Vector2.Distance(from, to);
        int fallen = 0;
        for (int i = 0; i < _flakes.Count && way > 0f; i++)
        {
            Flake flake = _flakes[i];
            if (IsDue(flake) && DistanceTo(flake.Place, from, to) < radius && Wear(flake, strength * way / flake.Thickness))
            {
                fallen++;
            }
        }

        return fallen;
    }

    /// <summary>The nearest place where some of it is left.</summary>
    public Vector2? FindLeft(Vector2 from, float leftmost = float.NegativeInfinity, float rightmost = float.PositiveInfinity)
    {
        Flake? nearest = null;
        foreach (Flake flake in _flakes)
        {
            if (IsDue(flake) && flake.Place.X >= leftmost && flake.Place.X <= rightmost
                && (nearest == null || Vector2.DistanceSquared(flake.Place, from) < Vector2.DistanceSquared(nearest.Place, from)))
            {
                nearest = flake;
            }
        }

        return nearest?.Place;
    }

    /// <summary>Takes more of it off until so much is gone.</summary>
    public void TakeOff(float share)
    {
        // Those that lie low come first: whoever has worked there could reach them.
        foreach (Flake flake in _flakes.Where(static flake => flake.Left > 0f).OrderBy(static flake => flake.Turn).ThenBy(static flake => flake.Place.Y))
        {
            if (share < 1f && Gone >= share)
            {
                return;
            }

            Wear(flake, 1f);
        }
    }

    protected override void OnWake()
    {
        for (int i = 0; i < _dry.Length; i++)
        {
            _dry[i].SetColor(Material.BaseColor, dry * (lightness * (1f - streaks * i / (_dry.Length - 1))));
        }

        _wet.SetColor(Material.BaseColor, wet * lightness);
        if (strokes.Count > 0)
        {
            foreach (CoatStroke stroke in strokes)
            {
                LayStroke(stroke);
                _laid += inTurn ? 1 : 0;
            }
        }
        else
        {
            LayField();
        }

        Show(whole == null);
    }

    protected override void OnFrame()
    {
        if (_risen >= risesFor)
        {
            return;
        }

        _risen = MathF.Min(risesFor, _risen + Time.FrameTime);
        foreach (Flake flake in _flakes)
        {
            if (flake.Left >= 1f)
            {
                float share = Maths.Clamp01(_risen / risesFor * 2f - flake.Place.Y / size.Y);
                flake.Look.Transform.LocalScale = flake.Size * new Vector3(share, share, 1f);
            }
        }
    }

    private void LayField()
    {
        var chance = new Random(5);
        var thick = new Vector2[thickPatches];
        for (int i = 0; i < thickPatches; i++)
        {
            thick[i] = new Vector2((chance.NextSingle() - 0.5f) * size.X, chance.NextSingle() * size.Y);
        }

        float row = spacing * 0.866f;
        int rows = (int)(size.Y / row) + 1, columns = (int)(size.X / spacing) + 1;
        for (int y = 0; y < rows; y++)
        {
            for (int x = 0; x < columns; x++)
            {
                Vector2 place = new((x - (columns - 1) * 0.5f + (y % 2 == 0 ? 0.25f : -0.25f)) * spacing, foot + y * row);
                if (isRound && ((place - new Vector2(0f, foot + size.Y * 0.5f)) / (size * 0.5f)).LengthSquared() > 1f)
                {
                    continue;
                }

                float across = spacing * Overlap * (0.92f + 0.16f * chance.NextSingle());
                if (cover < 1f && 0.5f + 0.5f * MathF.Sin(place.X * 3.1f + 1f) * MathF.Sin(place.Y * 2.7f) + 0.3f * (chance.NextSingle() - 0.5f) > cover)
                {
                    continue;
                }

                bool isThick = Array.Exists(thick, patch => Vector2.Distance(patch, place) < spacing * 2.2f);
                Lay(place, isThick ? thickness : 1f, new Vector3(across, across, 1f), chance.NextSingle() * 360f);
            }
        }
    }

    private void LayStroke(CoatStroke stroke)
    {
        for (int i = 0; i < pieces; i++)
        {
            float share = (i + 0.5f) / pieces;
            Vector2 way = stroke.WayAt(share);
            float length = Vector2.Distance(stroke.At((float)i / pieces), stroke.At((i + 1f) / pieces));
            Lay(stroke.At(share), 1f, new Vector3(length * 1.3f, stroke.WidthAt(share) * 1.08f, 1f), MathF.Atan2(way.Y, way.X) * Maths.RadiansToDegrees);
        }
    }

    private void Lay(Vector2 place, float thick, Vector3 across, float roll)
    {
        across /= new Vector3(meshSize, meshSize, 1f);
        SceneObject flake = World.Create("Flake", Transform, active: false);
        flake.Transform.LocalPosition = ToWall(place) + Vector3.UnitZ * (_flakes.Count % LayerCount * Layer);
        flake.Transform.LocalRotation = Maths.Turn(0f, 0f, -roll);
        flake.Transform.LocalScale = risesFor > 0f ? Vector3.Zero : across;
        MeshRenderer look = flake.Add<MeshRenderer>();
        (look.Meshes, look.Override) = ([mesh], DryAt(place));
        _flakes.Add(new Flake(place, thick, look, across, _laid));
    }

    /// <summary>Streaks run across, as the arm went, and each ends somewhere else.</summary>
    private MaterialValues DryAt(Vector2 place)
    {
        float streak = MathF.Sin(place.Y * 4.3f + MathF.Sin(place.X * 1.9f) * 1.4f) + 0.8f * MathF.Sin(place.X * 2.7f + place.Y * 7.1f);
        return _dry[streaks > 0f ? Math.Clamp((int)((streak + 1.8f) / 3.6f * _dry.Length), 0, _dry.Length - 1) : 0];
    }

    /// <summary>The wall's own axes see it from behind.</summary>
    public static Vector3 ToWall(Vector2 place) => new(-place.X, place.Y, 0f);

    private bool Wear(Flake flake, float amount)
    {
        if (_fallen == 0f && whole is { IsActive: true })
        {
            Show(true);
        }

        float before = flake.Left;
        flake.Left = MathF.Max(0f, before - amount);
        _worn += before - flake.Left;
        flake.Look.Override = flake.Left > Wet ? flake.Dry : _wet;
        if (flake.Left > 0f)
        {
            float share = Smallest + (1f - Smallest) * Maths.Clamp01(flake.Left / thin);
            flake.Look.Transform.LocalScale = flake.Size * new Vector3(share, share, 1f);
            return false;
        }

        flake.Look.Object.SetActive(false);
        _fallen++;
        if (inTurn && !_flakes.Exists(IsDue))
        {
            _turn++;
            Show(true);
        }

        return true;
    }

    private bool IsDue(Flake flake) => flake.Left > 0f && flake.Turn <= _turn;

    private void Show(bool inFlakes)
    {
        whole?.SetActive(!inFlakes);
        foreach (Flake flake in _flakes)
        {
            flake.Look.Object.SetActive(inFlakes && IsSeen && IsDue(flake));
        }
    }

    private static float DistanceTo(Vector2 place, Vector2 from, Vector2 to)
    {
        Vector2 way = to - from;
        float share = Maths.Clamp01(Vector2.Dot(place - from, way) / MathF.Max(way.LengthSquared(), 1e-6f));
        return Vector2.Distance(place, from + way * share);
    }
}
