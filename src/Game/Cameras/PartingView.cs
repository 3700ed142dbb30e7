using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Town;

namespace Corvane.Game.Cameras;

/// <summary>
/// The last picture of a place, which stands until the next one is there: whoever leaves walks out of it towards us, whole, with the
/// farthest view behind him. The camera that followed him would only show the door before his nose.
/// </summary>
public sealed class PartingView
{
    /// <summary>How high the lens is, and half of how many metres it sees above each other where he walks: he is always as large.</summary>
    private const float EyeHeight = 1.3f, HalfHeight = 1.74f;

    /// <summary>Where his feet are in the picture, from its middle in halves: above the bar, and right of the next place's name.</summary>
    private const float FeetBelow = 0.5f, Aside = 0.3f;

    /// <summary>How his way turns off the lens, to the picture's left, in degrees; and his stride: a brisk walk, just when both feet are on the ground.</summary>
    private const float PastLens = 30f, Stride = 0.04f, WalkingShare = 0.3255f;

    /// <summary>What a metre costs between the door and where he is seen.</summary>
    private const float FromDoor = 0.04f;

    /// <summary>What one sees farther away than this is sky, and worth a little less than a street that ends somewhere.</summary>
    private const float Farthest = 45f, WorthOfSky = 0.75f;

    /// <summary>What stands nearer than this fills the picture; and what things are worth that stand one before the other, and what somebody costs who stands before him.</summary>
    private const float NearLens = 2.6f, WorthOfThings = 0.8f, Bystander = 0.5f, FillsPicture = 3f;

    /// <summary>The door through which he leaves is so far before him. Within so many metres of the lens it fills the picture, and that costs so much.</summary>
    private const float DoorBefore = 0.6f, DoorNear = 5f, ForDoor = 0.7f;

    /// <summary>How much room he needs, and his way to the lens.</summary>
    private const float Room = 0.3f;

    private const int Solid = Layers.Closed | (1 << Layers.Prop);

    private static readonly float[] s_distances = [4.3f, 3.6f, 3f, 2.6f, 2.2f], s_besides = [1f, 2f, 3.6f];

    private readonly Host _host;
    private readonly PlayerRegistry _players;
    private readonly DialogueNotices _notices;
    private readonly CombatModeRegistry _fights;
    private readonly List<PersonFigure> _people = [];
    private readonly List<InteractionMarker> _signs = [];
    private readonly List<CombatText> _words = [];
    private bool _isDue;
    private Vector3 _door, _leaf;
    private (PlayerManager Player, Vector3 Place, Quaternion Turn)? _moved;

    private readonly record struct View(Vector3 Eye, float Yaw, float Distance, Vector3 Feet);

    public PartingView(Host host, GameManager game, PlayerRegistry players, DialogueNotices notices, CombatModeRegistry fights)
    {
        (_host, _players, _notices, _fights) = (host, players, notices, fights);
        game.OnLastPicture += () => _isDue = true;
        host.On(FrameStep.Cameras, Take);
        host.On(FrameStep.Input, PutBack);
    }

    private void Take()
    {
        if (!_isDue)
        {
            return;
        }

        _isDue = false;
        if (_notices.Running != null || _fights.IsCombatModeEnabled || _players.PlayerManager is not { IsSitting: false, IsRiding: false } player || _host.Cameras.Main is not { } camera
            || (player.gait ?? player.Config).Movement?.Mixer is not { } run || player.Animator?.Playback is not { } body || Find(player) is not { } view)
        {
            return;
        }

        _moved = (player, player.Transform.Position, player.Transform.Rotation);
        player.Animator.ResetModelLean();
        player.Transform.Place(view.Feet, Maths.Turn(view.Yaw + 180f + PastLens));
        body.ForgetFeet();
        body.StateOf(run).Parameter = WalkingShare;
        body.Play(run, 0f).NormalizedTime = Stride;

        float half = HalfHeight / view.Distance, aspect = _host.Cameras.WindowSize.X / _host.Cameras.WindowSize.Y;
        float left = MathF.Atan(Aside * half * aspect) * Maths.RadiansToDegrees;
        float down = MathF.Atan((view.Eye.Y - view.Feet.Y) / view.Distance) - MathF.Atan(FeetBelow * half);
        camera.Transform.Place(view.Eye, Maths.Turn(view.Yaw - left, down * Maths.RadiansToDegrees));
        camera.FieldOfView = 2f * MathF.Atan(half) * Maths.RadiansToDegrees;
        _signs.Clear();
        _host.World.FindAll(_signs);
        foreach (InteractionMarker sign in _signs)
        {
            sign.Hide();
        }

        _words.Clear();
        _host.World.FindAll(_words);
        foreach (CombatText word in _words)
        {
            word.End();
        }
    }

    /// <summary>Before anything in the world notices that he was somewhere else.</summary>
    private void PutBack()
    {
        if (_moved is not { } before)
        {
            return;
        }

        _moved = null;
        if (before.Player.IsAlive())
        {
            before.Player.Transform.Place(before.Place, before.Turn);
        }

        foreach (InteractionMarker sign in _signs)
        {
            if (sign.IsAlive())
            {
                sign.Show();
            }
        }
    }

    /// <summary>From the door, or from a few steps beside it.</summary>
    private View? Find(PlayerManager player)
    {
        const int Ways = 8;
        _people.Clear();
        _host.World.FindAll(_people);
        _people.RemoveAll(figure => figure.Object.Root == player.Object.Root);
        _door = player.Transform.Position;
        _leaf = _door + player.Transform.Forward * DoorBefore;
        Vector3 here = _door + Vector3.UnitY * EyeHeight;
        View? best = null;
        float most = float.MinValue;
        FindFrom(here);
        for (int way = 0; way < Ways; way++)
        {
            Vector3 aside = Vector3.Transform(Vector3.UnitZ, Maths.Turn(way * 360f / Ways));
            foreach (float beside in s_besides)
            {
                if (_host.Physics.SweepSphere(here, Room, aside, beside + Room, Solid, out _))
                {
                    break;
                }

                FindFrom(here + aside * beside);
            }
        }

        return best;

        void FindFrom(Vector3 eye)
        {
            const int Turns = 16;
            for (int turn = 0; turn < Turns; turn++)
            {
                float yaw = turn * 360f / Turns, worth = WorthOf(eye, yaw) - FaultOfDoor(eye, yaw);
                for (int i = 0; i < s_distances.Length && worth > most; i++)
                {
                    if (StandsFree(eye, yaw, s_distances[i], out Vector3 feet) is { } cost && worth - cost > most)
                    {
                        (best, most) = (new View(eye, yaw, s_distances[i], feet), worth - cost);
                        break;
                    }
                }
            }
        }
    }

    /// <summary>How much there is to see that way: deep streets and whole rooms, things before each other instead of a bare wall, and nothing right before the lens.</summary>
    private float WorthOf(Vector3 eye, float yaw)
    {
        const int Columns = 4;
        const float Between = 9f, Left = 12f;
        float worth = 0f;
        foreach (float rise in (ReadOnlySpan<float>)[0.3f, 0.08f, -0.16f])
        {
            float before = 0f;
            for (int column = -Columns; column <= Columns; column++)
            {
                Vector3 way = Vector3.Transform(Vector3.UnitZ, Maths.Turn(yaw - Left + column * Between)) + Vector3.UnitY * rise;
                float far = _host.Physics.Ray(eye, way, Farthest, Solid, out Hit hit) ? hit.Distance : Farthest;
                worth += far >= Farthest ? WorthOfSky : far < NearLens ? FillsPicture * (far / NearLens - 1f) : MathF.Sqrt(far / Farthest);
                worth += MathF.Min(far, before) > NearLens ? WorthOfThings * MathF.Abs(far - before) / (far + before) : 0f;
                before = far;
            }
        }

        return worth / (6 * Columns + 3);
    }

    /// <summary>What the door costs that one has just gone through, where it stands in the picture.</summary>
    private float FaultOfDoor(Vector3 eye, float yaw)
    {
        const float LeftRim = -62f, RightRim = 38f;
        Vector3 way = Maths.Level(_leaf - eye);
        return Maths.DeltaAngle(yaw, Maths.Yaw(way)) is > LeftRim and < RightRim ? ForDoor * Maths.Clamp01(1f - way.Length() / DoorNear) : 0f;
    }

    /// <summary>Whether he can run there and be seen, and what those cost who stand about before him.</summary>
    private float? StandsFree(Vector3 eye, float yaw, float distance, out Vector3 feet)
    {
        const float Lower = 1.2f, Crowded = 0.9f, BeforeLens = 1.3f, InLine = 0.6f, Legs = 0.8f, LeftRim = -1.15f, RightRim = 0.55f;
        Vector3 ahead = Vector3.Transform(Vector3.UnitZ, Maths.Turn(yaw)), chest = eye + ahead * distance;
        feet = default;
        if (_host.Physics.SweepSphere(eye, Room, ahead, distance + Room, Solid, out _)
            || _host.Physics.SweepSphere(eye - Vector3.UnitY * Legs, Room, ahead, distance + Room, Solid, out _)
            || !_host.Physics.Ray(chest, -Vector3.UnitY, EyeHeight + Lower, Layers.Ground, out Hit ground))
        {
            return null;
        }

        feet = ground.Point;
        float cost = FromDoor * Vector3.Distance(feet, _door);
        foreach (PersonFigure other in _people)
        {
            Vector3 from = Maths.Level(other.Transform.Position - eye);
            float along = Vector3.Dot(from, ahead), beside = Vector3.Dot(from, new Vector3(ahead.Z, 0f, -ahead.X));
            if ((along > 0f && along < distance + Crowded && MathF.Abs(beside) < InLine) || (along > 0f && from.Length() < BeforeLens))
            {
                return null;
            }

            cost += along > 0f && along < distance && beside > along * LeftRim && beside < along * RightRim ? Bystander : 0f;
        }

        return cost;
    }
}
