using System.Numerics;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;

namespace Corvane.Engine.Physics;

/// <summary>
/// Lets a body fall as its weight, its joints and whatever stands in the way want it, and hands it back to the clips. It begins
/// in the pose of that moment. Muscles pull it towards a clip, and for a while it follows that clip's way as well, so that a
/// fall has the form of the clip wherever there is room for it. At rest it costs nothing.
/// </summary>
public sealed partial class Ragdoll : Component
{
    private const float Weight = 9.81f;

    /// <summary>Slower than this the trunk lies still, in metres and radians a second.</summary>
    private const float StillSpeed = 0.075f, StillSpin = 1f;

    /// <summary>Whoever has lain still so long sleeps. After so many seconds he grows heavier, so that everybody comes to rest.</summary>
    private const float AsleepAfter = 0.35f, TiredAfter = 2.5f;

    private readonly RagdollPart[] _parts = new RagdollPart[RagdollBuild.Count];
    private readonly Pose _goal = new();
    private ClipPlayer? _player;
    private Vector3 _origin;
    private MotionClip? _guide;
    private Vector3 _guideFrom;
    private float _guideYaw;
    private float _guideUntil;
    private Vector3 _thrown;
    private float _yawAtStart;
    private bool _holdsStill;
    private float _age;
    private float _fade;
    private float _fadeTime;
    private float _muscles;
    private float _musclesWanted;
    private float _muscleRate;
    private float _weight = Weight;

    /// <summary>The layers that it falls on.</summary>
    [LayerMask]
    public int GroundMask { get; set; } = -1;

    /// <summary>Whether physics has the body.</summary>
    [NotAuthored]
    public bool HasBody { get; private set; }

    /// <summary>Whether it lies still, and nothing has to be worked out for it.</summary>
    [NotAuthored]
    public bool IsAsleep { get; private set; }

    /// <summary>How much of the pose is physics: 1 all of it, 0 the clips alone.</summary>
    [NotAuthored]
    public float Blend { get; private set; }

    /// <summary>Whether a body that stands only feels a blow.</summary>
    [NotAuthored]
    public bool IsFlinching { get; private set; }

    /// <summary>For how many seconds the trunk has lain still.</summary>
    [NotAuthored]
    public float SettledFor { get; private set; }

    /// <summary>Where the middle between the hip joints is.</summary>
    public Vector3 Hips => _origin + _parts[RagdollBuild.Pelvis].PointOf(_parts[RagdollBuild.Pelvis].Joint);

    /// <summary>How fast the hips are.</summary>
    public Vector3 Velocity => IsAsleep ? Vector3.Zero : _parts[RagdollBuild.Pelvis].Velocity;

    /// <summary>From the hips to the neck.</summary>
    public Vector3 Along => _parts[RagdollBuild.Head].PointOf(_parts[RagdollBuild.Head].Joint) - _parts[RagdollBuild.Pelvis].PointOf(_parts[RagdollBuild.Pelvis].Joint);

    /// <summary>Where the chest looks.</summary>
    public Vector3 Facing => Vector3.Transform(Vector3.UnitZ, _parts[RagdollBuild.Chest].Turn);

    /// <summary>The lowest point of the trunk.</summary>
    public Vector3 Bottom
    {
        get
        {
            Vector3 hips = Hips;
            return hips with { Y = hips.Y - RagdollBuild.Parts[RagdollBuild.Pelvis].Radius * Scale };
        }
    }

    private ClipPlayer Player => _player ??= Get<ClipPlayer>()!;

    private float Scale => Player.Height / Skeleton.Height * Transform.Scale.Y;

    /// <summary>Takes the body out of the clips' hands, in the pose and on the way of this moment.</summary>
    /// <param name="velocity">How fast the whole of it moves.</param>
    /// <param name="muscles">From 0, limp, to 1.</param>
    public void Begin(Vector3 velocity, float muscles)
    {
        TakePose(velocity);
        (HasBody, IsFlinching, IsAsleep, Blend, _fade, _weight) = (true, false, false, 1f, 0f, Weight);
        (_age, SettledFor, _guide, _guideUntil) = (0f, 0f, null, 0f);
        (_muscles, _musclesWanted) = (muscles, muscles);
        Player.Holder = this;
        Host.Physics.Add(this);
    }

    /// <summary>Gives the fall a form: the muscles do as the clip, and until a moment of it the body also goes its way.</summary>
    /// <param name="yaw">Where the clip's body looks; he turns there while he falls.</param>
    /// <param name="thrown">What the way of the clip is lengthened by, in metres a second.</param>
    public void Follow(MotionClip clip, float yaw, float until, Vector3 thrown)
    {
        (_guide, _guideYaw, _guideUntil, _thrown, _age, _holdsStill) = (clip, yaw, until, thrown, 0f, false);
        (_yawAtStart, _isLed) = (Transform.Yaw, false);
        clip.Sample(0f, out Stance start);
        _guideFrom = Transform.Position - _origin - Vector3.Transform(start.Root, Maths.Turn(yaw)) * Scale;
        Wake();
    }

    /// <summary>Lets the muscles pull towards the pose in which a clip begins, wherever the body lies.</summary>
    public void Gather(MotionClip clip)
    {
        (_guide, _guideUntil, _holdsStill) = (clip, 0f, true);
        Wake();
    }

    /// <summary>Where somebody has to stand, and look, so that a clip begins just as the body lies now.</summary>
    public Vector3 StartOf(MotionClip clip, out float yaw)
    {
        clip.Sample(0f, out Stance stance);
        PoseSolver.Solve(stance, _goal);
        Vector3 hips = _goal.JointOf(Bone.Hips);
        yaw = Maths.Yaw(Along) - Maths.Yaw(_goal.JointOf(Bone.Neck) - hips);
        return Hips - Vector3.Transform(Maths.Level(hips) * Scale, Maths.Turn(yaw));
    }

    /// <summary>Lets the muscles grow stronger or weaker within some seconds; while the body follows a clip's way they wait.</summary>
    public void FadeMuscles(float to, float seconds) =>
        (_musclesWanted, _muscleRate) = (to, MathF.Abs(to - _muscles) / MathF.Max(seconds, 0.01f));

    /// <summary>Adds to the speed of the part that is nearest to a place, and carries the rest along.</summary>
    public void Push(Vector3 velocity, Vector3 at)
    {
        if (!HasBody || !Maths.IsFinite(velocity))
        {
            return;
        }

        Wake();
        _parts[NearestTo(at)].Velocity += velocity;
    }

    /// <summary>Adds to the speed of the whole body.</summary>
    public void Push(Vector3 velocity)
    {
        if (HasBody && Maths.IsFinite(velocity))
        {
            for (int i = 0; i < _parts.Length; i++)
            {
                _parts[i].Velocity += velocity;
            }

            Wake();
        }
    }

    /// <summary>How far a place is, seen from above, from the nearest line of trunk, head and legs.</summary>
    public float LevelDistanceTo(Vector3 place)
    {
        Vector3 at = Maths.Level(place - _origin);
        float least = float.MaxValue;
        for (int i = 0; i < _parts.Length; i++)
        {
            if (RagdollBuild.IsArm(i))
            {
                continue;
            }

            Vector3 from = Maths.Level(_parts[i].PointOf(_parts[i].From)), along = Maths.Level(_parts[i].PointOf(_parts[i].To)) - from;
            float share = Maths.Clamp01(Vector3.Dot(at - from, along) / MathF.Max(along.LengthSquared(), 1e-8f));
            least = MathF.Min(least, Vector3.DistanceSquared(at, from + along * share));
        }

        return MathF.Sqrt(least);
    }

    /// <summary>Hands the body back to the clips: from the pose in which it lies, within some seconds.</summary>
    public void End(float fade)
    {
        if (HasBody)
        {
            HasBody = false;
            Host.Physics.Remove(this);
            (_fade, _fadeTime) = (fade, 0f);
            Blend = fade > 0f ? 1f : 0f;
            KeepAsShown();
            Player.ForgetFeet();
        }

        if (fade <= 0f)
        {
            LetGo();
        }
    }

    /// <summary>Lets a body that stands feel a blow for a moment: what it meets gives way, the rest follows late, and the clips go on.</summary>
    /// <param name="share">How much of it is seen.</param>
    public void Flinch(Vector3 velocity, Vector3 at, float share, float hold, float fade)
    {
        if (HasBody || Blend > 0f && !IsFlinching || !Maths.IsFinite(velocity))
        {
            return;
        }

        TakePose(Vector3.Zero);
        (IsFlinching, IsAsleep, Blend, _weight) = (true, false, share, 0f);
        (_age, _guide, _guideUntil, _muscles, _musclesWanted) = (0f, null, 0f, 1f, 1f);
        (_flinch, _flinchHold, _fade, _fadeTime) = (share, hold, fade, 0f);
        _parts[NearestTo(at)].Velocity += velocity;
        Player.Holder = this;
        Host.Physics.Add(this);
    }

    protected internal override void OnDisable() => End(0f);

    /// <summary>The room that it takes up.</summary>
    internal Box Bounds { get; private set; }

    private int NearestTo(Vector3 place)
    {
        int nearest = 0;
        for (int i = 1; i < _parts.Length; i++)
        {
            nearest = Vector3.DistanceSquared(_parts[i].Place, place - _origin) < Vector3.DistanceSquared(_parts[nearest].Place, place - _origin) ? i : nearest;
        }

        return nearest;
    }

    internal void Wake()
    {
        IsAsleep = false;
        SettledFor = 0f;
    }

    /// <summary>A fixed step.</summary>
    internal void Step(float time)
    {
        if (IsAsleep || time <= 0f)
        {
            return;
        }

        for (int i = 0; i < _parts.Length; i++)
        {
            (_parts[i].PlaceShown, _parts[i].TurnShown) = (_parts[i].Place, _parts[i].Turn);
        }

        _age += time;
        _muscles = _age < _guideUntil ? _muscles : Maths.MoveToward(_muscles, _musclesWanted, _muscleRate * time);
        TakeGoal();
        if (IsFlinching)
        {
            _touchCount = _meetingCount = 0;
            Solve(time);
            return;
        }

        Look(time);
        LookAtSelf(time);
        Solve(time);
        Judge(time);
    }

    private void Judge(float time)
    {
        ref readonly RagdollPart pelvis = ref _parts[RagdollBuild.Pelvis], chest = ref _parts[RagdollBuild.Chest];
        bool isStill = ((pelvis.Velocity + chest.Velocity) * 0.5f).Length() < StillSpeed && ((pelvis.Spin + chest.Spin) * 0.5f).Length() < StillSpin;
        SettledFor = isStill ? SettledFor + time : 0f;
        if (SettledFor < AsleepAfter || _muscles != _musclesWanted)
        {
            return;
        }

        for (int i = 0; i < _parts.Length; i++)
        {
            if (_parts[i].Velocity.LengthSquared() > 4f * StillSpeed * StillSpeed)
            {
                return;
            }
        }

        IsAsleep = true;
        for (int i = 0; i < _parts.Length; i++)
        {
            ref RagdollPart part = ref _parts[i];
            (part.PlaceShown, part.TurnShown, part.Velocity, part.Spin) = (part.Place, part.Turn, Vector3.Zero, Vector3.Zero);
        }
    }
}
