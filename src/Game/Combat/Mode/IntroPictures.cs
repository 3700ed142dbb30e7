using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Cameras;
using Corvane.Game.Core;
using Corvane.Game.Talk.Staging;

namespace Corvane.Game.Combat.Mode;

/// <summary>The pictures before a fight: both in profile, the opponent from below, and the player's eyes.</summary>
internal sealed class IntroPictures
{
    private const int InFront = 100;
    private const float EyeHeight = 1.6f, ChestHeight = 1.2f, KneeHeight = 0.5f, FarthestSide = 9f;

    /// <summary>From there one looks over a counter.</summary>
    private const float OverCounter = 1.9f;

    /// <summary>Whoever crouches with his fists up stands straight a moment later: there his face has to fit, too.</summary>
    private const float StandsStraight = 1.5f;

    private readonly Host _host;
    private readonly ShotFinder _finder;
    private readonly VirtualCamera _camera;
    private readonly List<StageActor> _shown = new(2);
    private StageActor? _player, _opponent;

    public IntroPictures(Component owner)
    {
        _host = owner.Host;
        _finder = new ShotFinder(_host);
        _camera = owner.World.Create("CombatIntroCamera", owner.Transform, active: false).Add<VirtualCamera>();
        (_camera.Priority, _camera.BlendTime, _camera.CutsAway) = (InFront, 0f, true);
    }

    /// <summary>Level, from their line to the camera.</summary>
    public Vector3 Side { get; private set; }

    public void Begin(SceneObject player, SceneObject opponent)
    {
        (_player, _opponent) = (player.Add<StageActor>(), opponent.Add<StageActor>());
        (_player.Partner, _opponent.Partner) = (_opponent, _player);
        _player.SetFace("stern");
        _opponent.SetFace("rage");
        Side = FreeSide(player.Transform.Position, opponent.Transform.Position);
        _player.Light(Side * 2.5f + Vector3.UnitY * 0.6f);
        _opponent.Light(Side * 2.5f + Vector3.UnitY * 0.6f);
    }

    /// <summary>Both as a whole, from the height of their knees.</summary>
    public void ShowBoth()
    {
        Vector3 middle = (_player!.Eyes + _opponent!.Eyes) * 0.5f;
        float width = Vector3.Distance(_player.Eyes, _opponent.Eyes) + 2.2f;
        Vector3 camera = middle + Side * (width * 1.2f);
        float floor = MathF.Max(_player.Transform.Position.Y, _opponent.Transform.Position.Y);
        float height = SeenFrom(Side, KneeHeight) < SeenFrom(Side, OverCounter) ? OverCounter : KneeHeight;
        Take(new Shot("duel", camera with { Y = floor + height }, middle - Vector3.UnitY * 0.6f, width * 9f / 16f, Vector2.Zero), _player, _opponent);
    }

    /// <summary>As somebody looks who has to fight him.</summary>
    public void ShowOpponent()
    {
        Vector3 toPlayer = Maths.Normalize(Maths.Level(_player!.Eyes - _opponent!.Eyes));
        Vector3 before = _opponent.Transform.Position + toPlayer * 1.9f + Side * 0.9f;
        Vector3 face = _opponent.Eyes with { Y = MathF.Max(_opponent.Eyes.Y, before.Y + StandsStraight) };
        Take(new Shot("low", before with { Y = before.Y + 0.92f }, face, 1.15f, new Vector2(0f, 0.3f)), _opponent);
    }

    public void ShowPlayer()
    {
        Vector3 toOpponent = Maths.Normalize(Maths.Level(_opponent!.Eyes - _player!.Eyes));
        Take(new Shot("eyes", _player.Eyes + Maths.Normalize(toOpponent + Side * 0.45f) * 1.3f, _player.Eyes, 0.34f, Vector2.Zero), _player);
    }

    public void End()
    {
        _camera.Object.SetActive(false);
        Dismiss(ref _player);
        Dismiss(ref _opponent);
    }

    private static void Dismiss(ref StageActor? actor)
    {
        if (actor is { IsDestroyed: false })
        {
            actor.Destroy();
        }

        actor = null;
    }

    private void Take(in Shot shot, params ReadOnlySpan<StageActor> faces)
    {
        _shown.Clear();
        _shown.AddRange(faces);
        _finder.Take(shot, _shown, _camera);

        // What grows or stands before his face makes way.
        _camera.LookAt = faces[0].Head;
        _camera.Object.SetActive(true);
        _player!.SettleLook();
        _opponent!.SettleLook();
    }

    /// <summary>The side of their line from which more of both is seen, and with more room for the camera.</summary>
    private Vector3 FreeSide(Vector3 player, Vector3 opponent)
    {
        Vector3 middle = (player + opponent) * 0.5f;
        Vector3 side = Maths.Normalize(Vector3.Cross(Vector3.UnitY, Maths.Level(opponent - player)));
        side = side == Vector3.Zero ? Vector3.UnitX : side;
        int seen = SeenFrom(side, KneeHeight) - SeenFrom(-side, KneeHeight);
        return seen > 0 || (seen == 0 && RoomTowards(middle, side) >= RoomTowards(middle, -side)) ? side : -side;
    }

    /// <summary>How much of both can be seen from one side: eyes, chests and knees.</summary>
    private int SeenFrom(Vector3 side, float height)
    {
        Vector3 player = _player!.Transform.Position, opponent = _opponent!.Transform.Position, middle = (player + opponent) * 0.5f;
        float away = MathF.Min(Vector3.Distance(player, opponent) * 1.2f, RoomTowards(middle, side) - 0.2f);
        Vector3 camera = middle + side * away + Vector3.UnitY * height;
        int seen = 0;
        foreach (Vector3 feet in (ReadOnlySpan<Vector3>)[player, opponent])
        {
            foreach (float part in (ReadOnlySpan<float>)[KneeHeight, ChestHeight, EyeHeight])
            {
                Vector3 way = feet + Vector3.UnitY * part - camera;
                seen += _host.Physics.Ray(camera, Maths.Normalize(way), way.Length(), Layers.Cover, out _) ? 0 : 1;
            }
        }

        return seen;
    }

    /// <summary>A counter leaves room for the eyes, and none for a camera at the height of their knees.</summary>
    private float RoomTowards(Vector3 from, Vector3 way)
    {
        return MathF.Min(RoomAt(KneeHeight), RoomAt(ChestHeight));

        float RoomAt(float height) =>
            _host.Physics.Ray(from + Vector3.UnitY * height, way, FarthestSide, Layers.Cover, out Engine.Physics.Hit wall) ? wall.Distance : FarthestSide;
    }
}
