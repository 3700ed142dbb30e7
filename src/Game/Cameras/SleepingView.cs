using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Player;

namespace Corvane.Game.Cameras;

/// <summary>The picture that stands while the hours go by: the player lies on his bed, and isn't left standing before it.</summary>
public sealed class SleepingView
{
    /// <summary>How high a sleeper's chest is above what he lies on.</summary>
    private const float Chest = 0.13f;

    private const float FieldOfView = 46f, Room = 0.15f;

    private const string Sleeps = "lie_asleep";

    /// <summary>From where one looks at him: metres to the right of the bed's head, towards it, and up.</summary>
    private static readonly Vector3[] s_eyes = [new(-1.8f, 1.13f, -1.65f), new(1.8f, 1.13f, -1.65f), new(-1f, 1.18f, -2.3f), new(1f, 1.18f, -2.3f), new(-0.4f, 1.33f, -2.5f)];

    private readonly Host _host;
    private readonly PlayerRegistry _players;

    /// <summary>Friends who stand about between him and the lens: they let him sleep.</summary>
    private readonly List<PersonFigure> _gone = [];
    private (Vector3 Place, float Yaw)? _due;
    private (PlayerManager Player, PersonFigure? Figure, Vector3 Place, Quaternion Turn)? _moved;

    public SleepingView(Host host, PlayerRegistry players)
    {
        (_host, _players) = (host, players);
        host.On(FrameStep.Cameras, Take);
        host.On(FrameStep.Input, PutBack);
    }

    /// <summary>To be called in the frame whose picture stands from then on.</summary>
    /// <param name="place">The middle of the bed, as high as one lies.</param>
    /// <param name="yaw">Towards its head.</param>
    public void Show(Vector3 place, float yaw) => _due = (place, yaw);

    /// <summary>Whoever has slept gets up with the room before him, not with his nose to the bed.</summary>
    /// <param name="yaw">Towards the bed's head.</param>
    public void GetUp(float yaw)
    {
        if (_players.PlayerManager is { IsSitting: false, IsRiding: false } player)
        {
            player.Teleport(player.Transform.Position, Maths.Turn(RoomTo(player, yaw + 90f) > RoomTo(player, yaw - 90f) ? yaw + 90f : yaw - 90f));
            player.LookAhead();
        }
    }

    private float RoomTo(PlayerManager player, float yaw)
    {
        const float Head = 1.7f, Farthest = 20f;
        return _host.Physics.Ray(player.Transform.Position + Vector3.UnitY * Head, Vector3.Transform(Vector3.UnitZ, Maths.Turn(yaw)), Farthest, Layers.Walls, out Hit wall) ? wall.Distance : Farthest;
    }

    private void Take()
    {
        if (_due is not { } bed)
        {
            return;
        }

        _due = null;
        if (_players.PlayerManager is not { IsSitting: false, IsRiding: false } player || player.Animator?.Playback is not { } body || _host.Cameras.Main is not { } camera)
        {
            return;
        }

        PersonFigure? figure = player.GetBelow<PersonFigure>();
        _moved = (player, figure, player.Transform.Position, player.Transform.Rotation);
        player.Animator.ResetModelLean();
        player.FootIK?.Enabled = false;
        player.Transform.Place(bed.Place, Maths.Turn(bed.Yaw + 180f));
        body.ForgetFeet();
        body.Play(_host.Animation.ClipOf(Sleeps), 0f);
        figure?.Eyes = Eyes.Blink;

        Vector3 chest = bed.Place + Vector3.UnitY * Chest, eye = FindEye(chest, bed.Yaw);
        camera.Transform.Place(eye, Maths.Look(chest - eye));
        camera.FieldOfView = FieldOfView;
        _gone.Clear();
        _host.World.FindAll(_gone);
        _gone.RemoveAll(one => one == figure || !one.Enabled || !Hides(one, eye, chest));
        _gone.ForEach(static one => one.Enabled = false);
    }

    /// <summary>Before anything in the world notices that he lay there.</summary>
    private void PutBack()
    {
        if (_moved is not { } before)
        {
            return;
        }

        _moved = null;
        foreach (PersonFigure one in _gone)
        {
            if (one.IsAlive())
            {
                one.Enabled = true;
            }
        }

        if (before.Player.IsAlive())
        {
            before.Player.Transform.Place(before.Place, before.Turn);
            before.Player.FootIK?.Enabled = true;
            before.Player.ForceIdleAnimation(0f);
            before.Figure?.Eyes = Eyes.Rest;
        }
    }

    /// <summary>The first place from which no wall hides him.</summary>
    private Vector3 FindEye(Vector3 chest, float yaw)
    {
        Vector3 bed = chest - Vector3.UnitY * Chest;
        foreach (Vector3 place in s_eyes)
        {
            Vector3 eye = bed + Vector3.Transform(place, Maths.Turn(yaw)), way = eye - chest;
            if (!_host.Physics.SweepSphere(chest + Vector3.UnitY * Room * 2f, Room, Maths.Normalize(way), way.Length(), Layers.Closed, out _))
            {
                return eye;
            }
        }

        return bed + Vector3.Transform(s_eyes[0], Maths.Turn(yaw));
    }

    /// <summary>Whether somebody stands in the picture before him.</summary>
    private static bool Hides(PersonFigure one, Vector3 eye, Vector3 chest)
    {
        const float HalfWidth = 0.8f, Wide = 0.5f;
        Vector3 sight = Maths.Level(chest - eye), his = Maths.Level(one.Transform.Position - eye), ahead = Maths.Normalize(sight);
        float along = Vector3.Dot(his, ahead);
        return along > -Wide && along < sight.Length() + Wide && (his - ahead * along).Length() < MathF.Max(0f, along) * HalfWidth + Wide;
    }
}
