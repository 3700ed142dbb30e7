using System.Numerics;

namespace Corvane.Engine.Animation;

/// <summary>
/// Plays clips on a body: 0 is the body itself, 1 gives chest, head and arms a bearing of their own while the legs walk,
/// 2 takes hits, 3 tells stories and covers the rest until it is stopped.
/// Works on a scene object, which it then moves with, and without one.
/// </summary>
public sealed partial class ClipPlayer : Component
{
    public const int BodyLayer = 0, BearingLayer = 1, HitLayer = 2, StoryLayer = 3;

    /// <summary>How long somebody takes to fall into his own manner, in seconds.</summary>
    private const float EaseTime = 0.25f;

    private readonly List<ClipLayer> _layers = [];
    private readonly Footing _footing = new();
    private readonly Balance _balance = new();
    private readonly Pose _pose = new();
    private readonly BodyGoals _goals;
    private Stance _stance = Stance.Standing;
    private Stance _solved;
    private PartnerBody _partner;
    private RootStep _rootStep;
    private Vector3 _unsolvedMove;
    private float _unsolvedTime;
    private float _ease = 1f;
    private bool _isSampled;
    private bool _isSolved;
    private bool _isHooked;
    private bool _isPoseDue, _isCopyDue, _areGoalsDue;
    private bool _hasNewFeet;

    public ClipPlayer()
    {
        for (int i = 0; i <= StoryLayer; i++)
        {
            _layers.Add(new ClipLayer(this, i));
        }

        _layers[BearingLayer].Parts = BodyParts.UpperBody;
        _goals = new BodyGoals(TurnShown);
    }

    /// <summary>Raised for each mark of the clips: steps, blows, and from where the next move may start.</summary>
    public event Action<MarkReached>? Marked;

    public IReadOnlyList<ClipLayer> Layers => _layers;

    /// <summary>What the body itself plays.</summary>
    public ClipState? Current => _layers[0].Current;

    /// <summary>Nothing moves on, not even fades. The pose stays bit for bit.</summary>
    public bool IsPaused { get; set; }

    /// <summary>How tall the body is, in metres.</summary>
    public float Height { get; set; } = Skeleton.Height;

    /// <summary>How far hanging hands keep off the body, in metres at the skeleton's height.</summary>
    public float Girth { get; set; }

    /// <summary>In a skirt down to the ankles nobody throws his heels up.</summary>
    public bool IsInLongSkirt { get; set; }

    /// <summary>How this one carries himself when he walks and stands.</summary>
    public Manner Manner { get; set; } = Manner.Plain;

    /// <summary>The body of this moment. It is solved when somebody asks, so it is never a frame old.</summary>
    public Pose Pose
    {
        get
        {
            Solve();
            return ShownPose;
        }
    }

    /// <summary>The bones as they were last solved. They are turned only now: most people are seen by nobody.</summary>
    internal Pose ShownPose
    {
        get
        {
            if (_isHooked)
            {
                TurnShown();
                return _shown;
            }

            TurnBones();
            return _pose;
        }
    }

    internal bool HasMarkListeners => Marked != null || (IsOnObject && Host.Animation.HasMarkListeners);

    /// <summary>Plays a clip or mixer and makes it current at once.</summary>
    /// <param name="fade">Seconds from nothing to full weight.</param>
    /// <param name="fromStart">Also when it plays already; without it a playing clip runs on.</param>
    public ClipState Play(IMotion motion, float fade = ClipTransition.UsualFade, int layer = BodyLayer, bool fromStart = false)
    {
        ClipState state = _layers[layer].Play(motion, fade, fromStart);
        state.Speed = 1f;
        state.IsLooping = motion.IsLooping;
        return state;
    }

    /// <summary>Plays a transition with its own fade and speed; nothing without a clip.</summary>
    public ClipState? Play(ClipTransition? transition, int layer = BodyLayer)
    {
        if (transition?.Motion is not { } motion)
        {
            return null;
        }

        ClipState state = Play(motion, transition.Fade, layer, transition.FromStart);
        state.Speed = transition.Speed;
        return state;
    }

    public ClipState StateOf(IMotion motion, int layer = BodyLayer) => _layers[layer].StateOf(motion);

    public bool IsPlaying(IMotion motion, int layer = BodyLayer) => _layers[layer].Current?.Motion == motion;

    /// <summary>Ends everything. The pose stays as it is.</summary>
    public void StopAll()
    {
        foreach (ClipLayer layer in _layers)
        {
            layer.Stop();
        }
    }

    /// <summary>Takes the pose of a clip at a time at once.</summary>
    public void Sample(IMotion motion, float time)
    {
        Play(motion, 0f).Time = time;
        Solve();
    }

    /// <summary>Moves on by a time in one step: poses first, then events.</summary>
    public void Advance(float seconds)
    {
        Step(seconds);
        FireEvents();
        MoveBody();
    }

    /// <summary>The pose has to be sampled again before anybody sees it.</summary>
    internal void MarkStale()
    {
        _isSampled = false;
        MarkUnsolved();
    }

    private void MarkUnsolved()
    {
        _isSolved = false;
        MoveSockets();
    }

    internal void MoveFeet() => _hasNewFeet = true;

    internal void Step(float seconds)
    {
        if (IsPaused || seconds <= 0f)
        {
            return;
        }

        RootStep step = default;
        for (int i = 0; i < _layers.Count; i++)
        {
            ClipLayer layer = _layers[i];
            if (layer.Current == null && layer.Weight <= 0f)
            {
                continue;
            }

            // Whoever only moves his arms goes where his legs take him.
            RootStep moved = layer.Advance(seconds);
            float share = i == 0 ? 1f : (layer.Parts & BodyParts.Legs) != 0 ? layer.Weight : 0f;
            step = step * (1f - share) + moved * share;
        }

        _rootStep = _rootStep.Then(step);
        _unsolvedTime += seconds;
        _unsolvedMove += step.Move;
        Holder?.Fade(seconds);
        MarkStale();
        if (Holder is not { IsWhole: true })
        {
            Sample();
        }
    }

    internal void FireEvents()
    {
        for (int i = 0; i < _layers.Count; i++)
        {
            _layers[i].Current?.FireEvents();
        }
    }

    internal void Tell(ClipState state, Action? call, MotionClip? clip, int mark)
    {
        try
        {
            if (clip == null)
            {
                call?.Invoke();
            }
            else
            {
                var reached = new MarkReached(state, clip, clip.Marks[mark].Name, state.WeightOf(clip));
                Marked?.Invoke(reached);
                if (IsOnObject)
                {
                    Host.Animation.Tell(this, reached);
                }
            }
        }
        catch (Exception failure) when (IsOnObject)
        {
            Log.Error($"[ClipPlayer] An event of '{state.Motion.Name}' on '{Name}' failed: {failure}");
        }
    }

    private void Sample()
    {
        if (_isSampled)
        {
            return;
        }

        _isSampled = true;
        for (int i = 0; i < _layers.Count; i++)
        {
            ClipLayer layer = _layers[i];
            if ((i > 0 && layer.Weight <= 0f && layer.TargetWeight <= 0f) || !layer.Sample(_partner, out Stance stance))
            {
                continue;
            }

            if (i == 0)
            {
                _stance = stance;
                continue;
            }

            // Feet go at once to where they will be when the layer has faded in.
            Stance goal = _stance;
            goal.MoveTo(stance, layer.TargetWeight, layer.Parts & BodyParts.Legs);
            _stance.MoveTo(stance, layer.Weight, layer.Parts);
            (_stance.RightFoot.Place, _stance.RightFoot.Yaw) = (goal.RightFoot.Place, goal.RightFoot.Yaw);
            (_stance.LeftFoot.Place, _stance.LeftFoot.Yaw) = (goal.LeftFoot.Place, goal.LeftFoot.Yaw);
        }
    }

    private void Solve()
    {
        if (_isSolved)
        {
            return;
        }

        if (Holder is { IsWhole: true } holder)
        {
            _isSolved = _isHooked = true;
            _isCopyDue = _areGoalsDue = false;
            holder.Show(_shown, BodyToWorld);
            return;
        }

        HoldPartner();
        Sample();
        _isSolved = true;
        _isHooked = false;
        Stance stance = _stance;
        GetBody(out Vector3 place, out float yaw, out float scale);
        bool isWalking = Current is { Clip: null };
        _ease = Maths.MoveToward(_ease, isWalking || Current is { IsLooping: true } ? 1f : 0f, _unsolvedTime / EaseTime);
        Manner.Apply(ref stance, _ease);
        Manner.KeepOff(Girth, ref stance);
        if (IsInLongSkirt)
        {
            Manner.KeepUnderHem(ref stance, _ease);
        }

        _balance.Apply(ref stance, place, yaw, isWalking, _unsolvedTime);
        _footing.Apply(ref stance, place, yaw, scale, _hasNewFeet, Patience, _unsolvedMove, _unsolvedTime);
        _hasNewFeet = false;
        _unsolvedTime = 0f;
        _unsolvedMove = Vector3.Zero;
        (_solved, _isPoseDue) = (stance, true);
        _isCopyDue = _areGoalsDue = false;
        if (Holder != null)
        {
            TurnBones();
            _shown.CopyFrom(_pose);
            Holder.Show(_shown, BodyToWorld);
            _isHooked = true;
        }
    }

    private void TurnBones()
    {
        if (_isPoseDue)
        {
            _isPoseDue = false;
            PoseSolver.Solve(_solved, _pose);
        }
    }

    /// <summary>Nobody else lifts the feet of a body that stands; a clip does it in its own time.</summary>
    private float Patience
    {
        get
        {
            for (int i = _layers.Count - 1; i >= 0; i--)
            {
                if (_layers[i].TargetWeight > 0.5f && _layers[i].Current is { } current)
                {
                    return current.IsStanding ? Footing.AtRest : current.Clip == null ? Footing.OnWalk : Footing.InClip;
                }
            }

            return Footing.AtRest;
        }
    }
}
