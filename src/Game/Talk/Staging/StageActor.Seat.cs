using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Game.Core;
using Corvane.Game.Social;
using Corvane.Game.Things;

namespace Corvane.Game.Talk.Staging;

/// <content>Somebody of the town sits down for the talk. Afterwards he stands where he stood, and does what he did.</content>
internal sealed partial class StageActor
{
    /// <summary>How far behind his feet somebody sits.</summary>
    public const float SeatBehind = -0.37f;

    private const string Sits = "sit_loop";

    /// <summary>Whose hips are so far behind his feet has something under him. Who squats has not.</summary>
    private const float LeastBehind = -0.2f;

    /// <summary>Whoever has his hips so low sits on the ground, and stays there.</summary>
    private const float OnGround = 0.3f;

    /// <summary>So many degrees somebody turns on his own chair, and no further: a table or drums stand before it.</summary>
    private const float MostTurn = 50f;

    private const float RiseTime = 0.3f;

    /// <summary>What the right hand does alone.</summary>
    private static readonly string[] s_oneHanded = [.. new[]
    {
        "hold", "clasp", "lookup", "point", "heart", "offer", "reach", "aim", "flick", "count", "keep", "hand_over", "present", "whisper", "eat", "feed", "scratch", "swing", "phone", "shade", "under",
    }.Select(static name => Gesture + name)];

    /// <summary>Sits with each hand on its own thigh.</summary>
    private const string HandsApart = "sit_heels";

    private SceneObject? _stool;
    private (IMotion? Motion, float Speed, Vector3 Place, Quaternion Turn)? _stood;
    private Vector3 _seat;
    private bool _keepsSeat;

    /// <summary>Whether somebody has a chair, a bench or his drummer's stool already.</summary>
    public static bool HasOwnSeat(Transform body) =>
        body.Object.Get<ClipPlayer>() is { } clips && body.PointToLocal(clips.SocketOf(Bone.Hips).Transform.Position).Z < LeastBehind;

    /// <summary>Puts a stool under whoever sits there.</summary>
    public static SceneObject AddStool(Transform body)
    {
        SceneObject stool = body.Object.World.Create("Stool", body);
        stool.Layer = Layers.Crowd;
        stool.Transform.LocalPosition = new Vector3(0f, 0f, SeatBehind);
        stool.Add<MeshRenderer>().Meshes = [$"{HoldList.Folder}/stool"];
        return stool;
    }

    /// <summary>Sits until the talk is over: where he sits already, or else there.</summary>
    /// <param name="place">Where his feet are meanwhile.</param>
    /// <param name="needsStool">Whether nothing to sit on stands there.</param>
    public void Sit(Vector3 place, bool needsStool)
    {
        _stood = (_clips.Current?.Motion, _clips.Current?.Speed ?? 1f, Transform.Position, Transform.Rotation);
        _keepsSeat = HasOwnSeat(Transform) || (needsStool && IsOnGround);
        if (!_keepsSeat)
        {
            Transform.Position = place;
            _stool = needsStool ? AddStool(Transform) : null;
            _clips.Play(Stances.Vary(Host, _clips, Host.Animation.ClipOf(Sits)!), 0f);
        }

        _seat = Transform.Position;
    }

    /// <summary>Whoever sits on a chair keeps the other hand on his lap: where standing people let it hang, it would hang beside the seat. His chest stays as it is too, or it would lift that hand off.</summary>
    private bool LeavesLeftArm(MotionClip clip) => (_clips.Current?.Clip?.Name is "sit_listen" or "sit_listen2" || Stances.IsSitting(_clips.Current?.Clip?.Name) || IsOnGround) && Array.IndexOf(s_oneHanded, clip.Name) >= 0;

    /// <summary>Whether he sits on the ground, with his hands on his knees.</summary>
    private bool IsOnGround => _clips.SocketOf(Bone.Hips).Transform.Position.Y < Transform.Position.Y + OnGround;

    /// <summary>Where his hands lie in each other, the other one would hold nothing once the right one does something alone.</summary>
    private void PartHands(MotionClip clip, float fade)
    {
        string? apart = _clips.Current?.Clip?.Name switch
        {
            "sit_elbows" or "sit_arms" => HandsApart,
            "sit_lap" or "sit_across" => Sits,
            "sit_floor" => "sit_floor_apart",
            "sit_ground" => "sit_ground_apart",
            _ => null,
        };
        if (apart != null && Array.IndexOf(s_oneHanded, clip.Name) >= 0)
        {
            _clips.Play(Host.Animation.ClipOf(apart)!, fade);
        }
    }

    /// <summary>Turns his body. On his own chair he stays where he sits.</summary>
    public void Turn(float yaw)
    {
        if (!_keepsSeat)
        {
            Transform.Rotation = Maths.Turn(yaw);
            return;
        }

        var toSeat = new Vector3(0f, 0f, SeatBehind);
        Vector3 chair = Transform.PointToWorld(toSeat);
        Transform.Rotation = Maths.Turn(Maths.MoveTowardAngle(Transform.Yaw, yaw, MostTurn));
        _seat = Transform.Position += chair - Transform.PointToWorld(toSeat);
    }

    /// <summary>Whoever has taken him elsewhere or given him something else to do meanwhile has his way.</summary>
    private void Rise()
    {
        if (_stood is not { } before)
        {
            return;
        }

        _stood = null;
        _stool?.Destroy();
        if (Vector3.DistanceSquared(Transform.Position, _seat) < 0.01f)
        {
            Transform.Place(before.Place, before.Turn);
        }

        if (before.Motion != null && Stances.IsSitting(_clips.Current?.Clip?.Name))
        {
            _clips.Play(before.Motion, RiseTime).Speed = before.Speed;
        }
    }
}
