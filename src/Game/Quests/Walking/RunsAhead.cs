using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Core.Audio;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Walking;

/// <summary>
/// Somebody who is always ahead: he goes from stop to stop, and waits at each until the player has nearly reached him. Whoever gets
/// ahead of him needn't come back: he catches up. At the last
/// one he can be talked to, where he has a talk, and the step is done. Calls: a number, or its word, for each stop that he leaves,
/// when=wait for whoever lets him wait, and when=thanks for whoever has carried something for him. In a race also won or lost, as the player has.
/// </summary>
public sealed class RunsAhead : StepPart
{
    private const float TurnSpeed = 400f, RunsFrom = 2.6f, EitherWay = 50f, AtFinish = 2.4f, TakesWithin = 2.6f;

    /// <summary>Who has been overtaken runs at least so fast.</summary>
    private const float CatchesUp = 5f;

    /// <summary>Whoever hasn't come after so long is called.</summary>
    private const double Patience = 12.0;

    /// <summary>Where he waits, from his first place.</summary>
    public List<Vector3> stops = [];

    /// <summary>Metres a second, and how near the player has to come before he goes on.</summary>
    public float speed = 4.5f;
    public float waitsFor = 8f;

    /// <summary>Whether he goes on only when the player has looked to the left and to the right.</summary>
    public bool looksBothWays;

    /// <summary>Whether he races the player to his last stop.</summary>
    public bool races;

    /// <summary>So many seconds after the first call the race begins, and what there is to do from that call on.</summary>
    public float getsReady;
    public string task = "";

    /// <summary>Whether he goes on by what is done in the step, instead of waiting for the player.</summary>
    public bool goesWithStep;

    /// <summary>How he moves and how he waits, if not like everybody.</summary>
    public ClipTransition? moves;
    public ClipTransition? waits;

    [Inject] private DialogueNotices _notices = null!;

    private Footpath _way = null!;
    private Transform? _goal;
    private Vector3 _home;
    private double _waitsSince, _setsOutAt = double.PositiveInfinity;
    private float _left, _right;
    private bool _isMoving, _isThere, _isBeaten;

    /// <summary>How many stops he has left behind.</summary>
    public int Stop { get; private set; }

    public bool IsWaiting => !_isMoving && !_isThere;

    /// <summary>Whether the player is nearer to the next stop than he is, or past it already.</summary>
    private bool IsOvertaken
    {
        get
        {
            if (Stop == 0 || races || goesWithStep || Player is not { } player)
            {
                return false;
            }

            Vector3 next = _home + stops[Math.Min(_isMoving ? Stop - 1 : Stop, stops.Count - 1)], left = Maths.Level(next - player.Transform.Position), way = Maths.Level(next - Transform.Position);
            return left.Length() < way.Length() || Vector3.Dot(left, way) < 0f;
        }
    }

    public override bool IsUnderWay => Step.IsOpen;

    /// <summary>In a race one runs to where it ends, not after the other.</summary>
    public override Transform? Target => races && Stop > 0 && !_isThere ? _goal : null;

    public override string Task => races && Stop > 0 && !_isThere ? task : "";

    internal override bool IsOffered => _isThere;

    /// <summary>Whether somebody carries something for him, and hands it over at the last stop.</summary>
    private bool TakesOver => Step.Spawn is { talk.Length: 0, wants.Length: > 0 };

    protected override void OnWake()
    {
        _way = new Footpath(this, TurnSpeed);
        _home = Transform.Position;
    }

    protected override void OnStart()
    {
        Step.BelongToTown(Object);
        _waitsSince = Time.Now;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (_notices.Running != null || !Step.IsOpen || Time.FrameTime <= 0f)
        {
            return;
        }

        if (_isThere)
        {
            if (TakesOver && IsPlayerWithin(TakesWithin))
            {
                Say("thanks");
                Finish();
            }

            return;
        }

        if (Time.Now >= _setsOutAt)
        {
            _setsOutAt = double.PositiveInfinity;
            SetOut();
        }

        if (_setsOutAt < double.PositiveInfinity)
        {
            return;
        }

        if (_isMoving)
        {
            _way.Go(IsOvertaken ? MathF.Max(speed, CatchesUp) : speed);
            _goal?.Position = _home + stops[Stop - 1];
            if (races && !_isBeaten && Player is { } player && Maths.Level(player.Transform.Position - _home - stops[^1]).Length() < AtFinish)
            {
                _isBeaten = true;
                Say("won");
            }

            if (_way.IsOver)
            {
                Arrive();
            }

            return;
        }

        LookAround();
        if (goesWithStep ? Step.Progress?.current >= Stop : (IsPlayerWithin(waitsFor) || IsOvertaken) && (!looksBothWays || Stop == 0 || (_left > EitherWay && _right > EitherWay)))
        {
            GoOn();
        }
        else if (!goesWithStep && Time.Now - _waitsSince > Patience)
        {
            _waitsSince = Time.Now;
            Say("wait");
        }
    }

    private protected override void OnInterrupted()
    {
        _way.Clear();
        Transform.Position = _home;
        (Stop, _isMoving, _isThere, _isBeaten, _setsOutAt) = (0, false, false, false, double.PositiveInfinity);
        Show(waits);
    }

    private void GoOn()
    {
        if (Stop >= stops.Count || !_way.SetOut(_home + stops[Stop]))
        {
            Log.Warning($"[RunsAhead] '{Name}' finds no way to stop {Stop + 1}.");
            Stop = stops.Count;
            Arrive();
            return;
        }

        Say(++Stop);
        _goal ??= races ? MarkTarget(_home + stops[Stop - 1]) : null;
        if (races && getsReady > 0f)
        {
            _setsOutAt = Time.Now + getsReady;
        }
        else
        {
            SetOut();
        }
    }

    private void SetOut()
    {
        _isMoving = true;
        Show(moves, speed > RunsFrom ? "run" : "walk");
    }

    private void Arrive()
    {
        (_isMoving, _waitsSince, _left, _right) = (false, Time.Now, 0f, 0f);
        Show(waits);
        if (Stop >= stops.Count)
        {
            _isThere = true;
            if (races && !_isBeaten)
            {
                Say("lost");
            }

            if (Step.Spawn.talk.Length == 0 && !TakesOver)
            {
                Finish();
            }
        }
    }

    /// <summary>How far the picture has been turned to each side of the way that he is going.</summary>
    private void LookAround()
    {
        if (looksBothWays && IsPlayerWithin(waitsFor) && Host.Cameras.Main is { } camera && Stop < stops.Count)
        {
            float turned = Maths.DeltaAngle(Maths.Yaw(Maths.Level(_home + stops[Stop] - Transform.Position)), Maths.Yaw(Maths.Level(camera.View.Forward)));
            (_left, _right) = (MathF.Max(_left, -turned), MathF.Max(_right, turned));
        }
    }

    private void Show(ClipTransition? what, string usual = "")
    {
        if (GetBelow<QuestPerson>(true) is not { clips: { } body } person)
        {
            return;
        }

        if (what == null && usual.Length > 0)
        {
            body.Play(Host.Animation.ClipOf(usual), 0.15f);
        }
        else
        {
            body.Play(what ?? person.rest);
        }
    }
}
