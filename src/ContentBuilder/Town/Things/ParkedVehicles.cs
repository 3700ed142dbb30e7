using System.Collections.Concurrent;
using System.Numerics;
using Corvane.ContentBuilder.Vehicles;
using Corvane.Engine;

namespace Corvane.ContentBuilder.Town.Things;

/// <summary>
/// What stands about in the street is what people ride: the same shapes, each with a colour of its own. They come one level
/// coarser than under a rider, since a row of them would cost as much as a house. Noses point to −Z.
/// </summary>
public sealed class ParkedVehicles(IReadOnlyList<VehicleShape> shapes)
{
    private const float OnStand = 6f, OwnShade = 0.6f;

    /// <summary>Where somebody leaves a thing on the seat.</summary>
    private const float SeatFrom = -0.5f, SeatTo = -0.25f, SeatHalf = 0.12f;

    private static readonly string[] s_scooters = ["F0C52E", "5DB7A0", "C8323C", "2F6FC0", "E8E4DA", "E07B22", "3A3A42"];
    private static readonly string[] s_cars = ["C8443A", "E8E4DA", "3F6FA0", "4F8A7A", "E8B23E", "5A5E66", "7A4FA0"];
    private static readonly string[] s_buses = ["2FA79B", "57AE57", "F08A35"];

    /// <summary>Twice the same is twice as often seen.</summary>
    private static readonly Dictionary<string, (string Shape, string[] Colors)[]> s_kinds = new()
    {
        ["scooter"] = [("capung", s_scooters), ("capung", s_scooters), ("capung", s_scooters), ("kurir", s_scooters), ("elang", s_scooters), ("elang", s_scooters), ("embah", ["F1E6CF"]), ("lumpur", ["F0B429", "C8443A"])],
        ["car"] = [("jalak", s_cars), ("taksi", ["F2BE3A"]), ("jalak", s_cars), ("kirim", ["F1ECE4", "D8E0E4"])],
        ["angkot"] = [("angkot", s_buses)],
        ["becak"] = [("becak", ["D9463E", "2F8F6B", "E8862E"])],
    };

    private readonly ConcurrentDictionary<(string, Detail), Lazy<Model>> _models = [];

    public static bool Knows(string kind) => s_kinds.ContainsKey(kind);

    public void Build(MeshBuilder mesh, string kind, int seed)
    {
        if (mesh.Far)
        {
            return;
        }

        var random = new Random(seed);
        (string name, string[] colors) = s_kinds[kind][random.Next(s_kinds[kind].Length)];
        Model model = _models.GetOrAdd((name, mesh.Near ? Detail.Middle : Detail.Far), key => new Lazy<Model>(() => new Model(shapes.First(shape => shape.Name == key.Item1), key.Item2))).Value;
        mesh.Pose = mesh.Pose with { Lean = kind == "scooter" ? OnStand : 0f };
        model.Add(mesh, Color.Parse(colors[random.Next(colors.Length)]), kind == "angkot");
        if (kind == "scooter" && mesh.Near)
        {
            Left(mesh, model.Seat, random);
        }
    }

    /// <summary>Whoever went shopping will be back in a minute: his helmet lies on the seat, or a bag.</summary>
    private static void Left(MeshBuilder mesh, float seat, Random random)
    {
        const float Behind = 0.36f;
        int luck = random.Next(6);
        if (luck < 2)
        {
            mesh.Ball(Paint.Gloss(Color.Parse(s_scooters[random.Next(s_scooters.Length)])), new(0f, seat + 0.08f, Behind), new Vector3(0.14f, 0.14f, 0.16f), 9, -20f);
            mesh.Ball(Paint.Plain("26262B"), new(0f, seat + 0.08f, Behind - 0.06f), new Vector3(0.115f, 0.075f, 0.115f), 7);
        }
        else if (luck == 2)
        {
            mesh.Box(Paint.Plain(random.Next(2) == 0 ? "F4F0E6" : "E8433A"), new(-0.12f, seat - 0.01f, Behind - 0.08f), new(0.12f, seat + 0.22f, Behind + 0.08f), Sides.All, 0.03f);
            mesh.Ball(Paint.Plain("6F9C48"), new(0.04f, seat + 0.25f, Behind), new Vector3(0.09f, 0.1f, 0.06f), 5);
        }
    }

    /// <summary>A vehicle ready to be put down again and again.</summary>
    private sealed class Model
    {
        private const float Lit = 0.45f;
        private static readonly Color s_glass = Color.Parse("2B3A47"), s_sky = Color.Parse("B4D4DC");

        private readonly List<SkinCorner> _corners = [];
        private readonly List<int> _faces = [];
        private readonly Color _own;
        private readonly float _sill, _pane;

        public Model(VehicleShape shape, Detail detail)
        {
            _own = Color.Parse(shape.MainColor);
            var places = new Dictionary<(Vector3, Vector3, VehiclePaint), int>();
            foreach (SkinCorner corner in new VehicleMesher(VehicleBuilder.Build(shape, detail)).Skin())
            {
                var turned = new SkinCorner(new(-corner.At.X, corner.At.Y, -corner.At.Z), new(-corner.Normal.X, corner.Normal.Y, -corner.Normal.Z), corner.Paint, 1f - OwnShade * (1f - corner.Light));
                (Vector3, Vector3, VehiclePaint) key = (turned.At, new(MathF.Round(turned.Normal.X * 20f), MathF.Round(turned.Normal.Y * 20f), MathF.Round(turned.Normal.Z * 20f)), turned.Paint);
                if (!places.TryGetValue(key, out int place))
                {
                    places.Add(key, place = _corners.Count);
                    _corners.Add(turned);
                }

                _faces.Add(place);
            }

            _sill = _corners.Where(static c => c.Paint.Color == s_glass).Select(static c => c.At.Y).DefaultIfEmpty().Min();
            _pane = MathF.Max(0.1f, _corners.Where(static c => c.Paint.Color == s_glass).Select(static c => c.At.Y).DefaultIfEmpty().Max() - _sill);
            Seat = _corners.Where(static c => MathF.Abs(c.At.X) < SeatHalf && -c.At.Z is > SeatFrom and < SeatTo).Select(static c => c.At.Y).DefaultIfEmpty().Max();
        }

        /// <summary>How high one sits.</summary>
        public float Seat { get; }

        /// <param name="isWaiting">Its driver waits for passengers, and has switched the light on.</param>
        public void Add(MeshBuilder mesh, Color color, bool isWaiting)
        {
            Pose pose = mesh.Pose;
            int[] placed = [.. _corners.Select(corner => mesh.Corner(Painted(corner), pose.Point(corner.At), pose.Direction(corner.Normal), corner.Light))];
            for (int i = 0; i < _faces.Count; i += 3)
            {
                mesh.Face(Painted(_corners[_faces[i]]), placed[_faces[i]], placed[_faces[i + 1]], placed[_faces[i + 2]]);
            }

            // Panes mirror the sky, most of it in their upper half.
            Paint Painted(SkinCorner corner)
            {
                bool isGlass = corner.Paint.Color == s_glass;
                Color own = isGlass ? Color.Lerp(s_glass, s_sky, 0.1f + 0.6f * (corner.At.Y - _sill) / _pane) : corner.Paint.Color == _own ? color : corner.Paint.Color;
                return new VehiclePaint(own, corner.Paint.IsShiny, !isWaiting ? 0f : isGlass ? Lit : corner.Paint.Glow).ToPaint();
            }
        }
    }
}
