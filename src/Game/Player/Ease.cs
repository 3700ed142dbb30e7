using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Game.Core;

namespace Corvane.Game.Player;

/// <summary>
/// How somebody stands who waits for nothing: turned into the open instead of to a wall, so that one sees who he is, with his
/// eyes on whoever is near, or else on what he has come for. To whom or what he has walked up he never turns his back.
/// </summary>
internal sealed class Ease
{
    /// <summary>Degrees off the line to the lens: he looks into the picture rather than out of it. From farther off than the last one sees only his back.</summary>
    private const float Best = 35f, Farthest = 75f, Step = 15f, ShowsBack = 90f;

    /// <summary>Metres that he likes to have before him.</summary>
    private const float Room = 4f;

    /// <summary>Metres to whom he looks at, and to whom he stands before, who is so many degrees aside at most.</summary>
    private const float Sees = 7f, StandsBefore = 2.2f, Before = 40f;

    /// <summary>Metres to what he has come for, which lies so many degrees aside at most, and so far it may have moved since.</summary>
    private const float ComesTo = 9f, StandsIn = 0.4f, Ahead = 60f, SamePlace = 1.5f;

    /// <summary>So many degrees he stands open to the lens before whom or what he has come for, as one does at a counter.</summary>
    private const float Aside = 72f;

    /// <summary>And so many before whom he listens to.</summary>
    private const float Open = 38f;

    private const float ChestHeight = 1.2f, EyeHeight = 1.56f, MostTurned = 95f;

    /// <summary>Whoever has only stopped stays turned to where he was going, but for so many degrees. After so many seconds he waits, and shows who he is.</summary>
    private const float Slightly = 35f;
    private const double Waits = 20.0;

    /// <summary>So far from the lens he turns his face at most.</summary>
    private const float ShowsFace = 115f;

    /// <summary>How often he looks whether he stands well, in seconds. Meanwhile a view that rests turns less than this.</summary>
    private const double Interval = 0.4;
    private const float StillView = 4f;

    /// <summary>Before anybody who places hands or feet.</summary>
    private const int HookOrder = -10;

    private readonly Host _host;
    private readonly Transform _body;
    private readonly ClipPlayer _clips;
    private readonly Action<BodyGoals> _look;
    private readonly PlayerRegistry? _players;
    private PersonFigure? _watched;
    private Vector3? _thing;

    /// <summary>What he has come for and stands before.</summary>
    private Vector3? _goal;

    /// <summary>Whom he has turned to, and where he stood and faced then.</summary>
    private Vector3? _faced;
    private Vector3 _facedFrom;
    private float _facedYaw;
    private Vector3 _place, _spot;
    private double _next, _since;
    private float _view, _weight;
    private bool _isHooked;

    public Ease(Host host, ClipPlayer clips)
    {
        (_host, _clips, _body) = (host, clips, clips.Transform);
        _look = Look;
        _players = host.Services.Resolve<PlayerRegistry>();
    }

    /// <summary>Where his chest points, in the world.</summary>
    public float Yaw { get; private set; }

    /// <summary>Whether he has turned to somebody, and hasn't been moved since.</summary>
    public bool IsFacing => _faced != null;

    /// <summary>Turns him to somebody, until he is moved.</summary>
    public void Face(Vector3 place)
    {
        (_faced, _facedFrom, _facedYaw) = (place, _body.Position, _body.Yaw);
        Yaw = Maths.MoveTowardAngle(YawTo(place), ToLens, Open);
    }

    public void Begin()
    {
        _next = 0.0;
        _since = _host.Time.Now;
        _place = new Vector3(float.MaxValue);
    }

    /// <summary>To be called in each frame, also in those in which he has something to do.</summary>
    public void Go(bool isAtEase)
    {
        const float Rise = 2.5f, Fall = 7f, Follow = 8f, Moved = 0.2f, Turned = 10f;
        if (_faced != null && (Vector3.Distance(_body.Position, _facedFrom) > Moved || MathF.Abs(Maths.DeltaAngle(_body.Yaw, _facedYaw)) > Turned))
        {
            _faced = null;
            Begin();
        }

        if (isAtEase && !IsFacing && _host.Time.Now >= _next)
        {
            _next = _host.Time.Now + Interval;
            Judge();
        }

        bool isWatching = _watched is { Object.IsDestroyed: false } && IsNear(_watched), isLooking = IsFacing || (isAtEase && (isWatching || _goal != null || (_thing is { } there && IsInView(there))));
        if (isLooking)
        {
            Vector3 eyes = _faced is { } faced ? faced + Vector3.UnitY * EyeHeight : isWatching ? _watched!.Transform.Position + Vector3.UnitY * EyeHeight : (_goal ?? _thing!.Value) with { Y = _body.Position.Y + EyeHeight };
            _spot = _weight <= 0f ? eyes : Vector3.Lerp(_spot, eyes, 1f - MathF.Exp(-Follow * _host.Time.FrameTime));
        }

        _weight = Maths.MoveToward(_weight, isLooking ? 1f : 0f, (isLooking ? Rise : Fall) * _host.Time.FrameTime);
        if (_weight > 0f != _isHooked)
        {
            _isHooked = !_isHooked;
            if (_isHooked)
            {
                _clips.AddHook(_look, HookOrder);
            }
            else
            {
                _clips.RemoveHook(_look);
            }
        }
    }

    private void Judge()
    {
        float view = _host.Cameras.Main?.Transform.Yaw ?? _body.Yaw, before = _view;
        _view = view;
        bool isElsewhere = Vector3.DistanceSquared(_place, _body.Position) > 1f, isStill = MathF.Abs(Maths.DeltaAngle(before, view)) < StillView;
        _thing = _players?.Interest?.Invoke();
        if (Goal is { } goal)
        {
            isElsewhere |= _goal is not { } known || Vector3.Distance(known, goal) > SamePlace;
            if (isElsewhere)
            {
                (_place, _goal, _watched) = (_body.Position, goal, null);
                Turn(Maths.MoveTowardAngle(YawTo(goal), ToLens, Aside));
            }

            return;
        }

        isElsewhere |= _goal != null;
        _goal = null;
        if (_watched is not { Object.IsDestroyed: false } || !IsNear(_watched))
        {
            // Others come and go while he stands there.
            _watched = FindNearest(ShowsFace);
            isElsewhere |= IsWaiting && _watched != null && MathF.Abs(Maths.DeltaAngle(Yaw, YawTo(_watched))) > MostTurned;
        }

        if (isElsewhere || (IsWaiting && isStill && MathF.Abs(Maths.DeltaAngle(ToLens, Yaw)) > ShowsBack && !StandsBeforeSomebody))
        {
            _place = _body.Position;
            Choose();
        }
    }

    /// <summary>What he has come for, if he stands before it.</summary>
    private Vector3? Goal => _thing is { } thing && Vector3.Distance(thing, _body.Position) is > StandsIn and < ComesTo && MathF.Abs(Maths.DeltaAngle(_body.Yaw, YawTo(thing))) < Ahead ? thing : null;

    private float ToLens => _host.Cameras.Main is { } lens ? Maths.Yaw(Maths.Level(lens.Transform.Position - _body.Position)) : _body.Yaw + 180f;

    private bool StandsBeforeSomebody => _watched is { Object.IsDestroyed: false } && Vector3.Distance(_watched.Transform.Position, _body.Position) < StandsBefore
        && MathF.Abs(Maths.DeltaAngle(_body.Yaw, YawTo(_watched))) < Before;

    private void Choose()
    {
        _watched = FindNearest(180f);
        if (StandsBeforeSomebody)
        {
            Turn(Maths.MoveTowardAngle(YawTo(_watched!), ToLens, Aside));
            return;
        }

        _watched = FindNearest(ShowsFace);
        float toLens = ToLens, most = float.MinValue, chosen = toLens;
        float? towards = _watched != null ? YawTo(_watched) : _thing is { } thing ? YawTo(thing) : null;
        float best = _host.Cameras.Main?.WorldToShare(_body.Position) is { X: > 0.5f } ? Best : -Best;
        for (float aside = -Farthest; aside <= Farthest; aside += Step)
        {
            float yaw = toLens + aside;
            Vector3 way = Vector3.Transform(Vector3.UnitZ, Maths.Turn(yaw));
            float room = _host.Physics.Ray(_body.Position + Vector3.UnitY * ChestHeight, way, Room, Layers.Closed, out Hit wall) ? wall.Distance / Room : 1f;
            float worth = 1.2f * room - MathF.Abs(aside - best) / Farthest * 0.5f - (towards is { } other ? MathF.Abs(Maths.DeltaAngle(yaw, other)) / 180f * 0.8f : 0f);
            if (worth > most)
            {
                (most, chosen) = (worth, yaw);
            }
        }

        Turn(chosen);
    }

    private bool IsWaiting => _host.Time.Now - _since > Waits;

    private void Turn(float yaw) => Yaw = IsWaiting ? yaw : Maths.MoveTowardAngle(_body.Yaw, yaw, Slightly);

    private float YawTo(PersonFigure person) => YawTo(person.Transform.Position);

    private float YawTo(Vector3 place) => Maths.Yaw(Maths.Level(place - _body.Position));

    private bool IsNear(PersonFigure person) => Vector3.DistanceSquared(person.Transform.Position, _body.Position) < Sees * Sees && IsInView(person.Transform.Position);

    private bool IsInView(Vector3 place) => MathF.Abs(Maths.DeltaAngle(_body.Yaw + _clips.Turned, YawTo(place))) < MostTurned && MathF.Abs(Maths.DeltaAngle(ToLens, YawTo(place))) < ShowsFace;

    /// <param name="offLens">So many degrees off the line to the lens somebody may stand.</param>
    private PersonFigure? FindNearest(float offLens)
    {
        PersonFigure? nearest = null;
        float least = Sees, toLens = ToLens;
        IReadOnlyList<Renderer> seen = _host.Picture.Renderers;
        for (int i = 0; i < seen.Count; i++)
        {
            if (seen[i] is PersonFigure { Presence: >= 1f } person && Vector3.Distance(person.Transform.Position, _body.Position) is var away && away < least && person.Player != _clips
                && MathF.Abs(Maths.DeltaAngle(toLens, YawTo(person))) <= offLens)
            {
                (nearest, least) = (person, away);
            }
        }

        return nearest;
    }

    private void Look(BodyGoals goals)
    {
        const float BodyShare = 0.1f, HeadShare = 0.7f;
        float share = Maths.SmoothStep(0f, 1f, _weight);
        goals.LookAt(_spot, BodyShare * share, HeadShare * share, share);
    }
}
