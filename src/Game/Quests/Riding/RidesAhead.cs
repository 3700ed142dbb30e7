using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Quests.World;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Quests.Riding;

/// <summary>
/// Somebody on a motorcycle who wants to be followed, whether he knows it or not: he rides his way, is never so far ahead that
/// nobody could keep up, and waits at each of his stops until the player comes. Whoever has overtaken him needn't turn back: he
/// hurries past. The step is done when the player has caught up with him at the last one, or when he has got away for good.
/// Calls: when=start, a number, or its word, at each stop, when=wait, and when=gone once he has got away.
/// </summary>
public sealed class RidesAhead : StepPart
{
    /// <summary>How finely the way is cut, and how far before a corner he begins to turn.</summary>
    private const float Grain = 1f, CutsCorner = 7f;

    private const float Grip = 7f, Creeps = 2.5f, LooksAhead = 1.4f, Drop = 4f;

    /// <summary>So many metres behind the player he has been overtaken, and then takes corners and straights so much quicker.</summary>
    private const float Overtaken = 3f, Hurries = 1.5f;

    /// <summary>So much quicker than usual he is while nobody is behind him, and by so much less for each lead.</summary>
    private const float Overtakes = 1.7f, Spares = 0.7f;

    /// <summary>How far behind the player he comes from, and how far beside his way one may be for it.</summary>
    private const float ComesFrom = 16f, BesideWay = 45f;

    private const float WeaveLength = 34f, Gone = 42f;

    /// <summary>How wide he turns in the road, in how many pieces, and after how many metres he is back on his way.</summary>
    private const float TurnsWithin = 2f, Straightens = 14f;
    private const int TurnPieces = 6;

    /// <summary>How far aside he rides at most for what stands in his way, and in what steps he tries; so many metres before it he begins.</summary>
    private const float Farthest = 5f, TriesEach = 0.5f;
    private const int Berth = 2, Swerves = 9;

    /// <summary>The room that he needs, and how high over the ground.</summary>
    private const float Room = 0.45f, Chest = 0.9f;
    private const double Patience = 12.0;

    /// <summary>He passes the player so many metres beside him, begins to steer so far before him, and gets aside by this much for each metre.</summary>
    private const float BesidePlayer = 2f, SeesPlayer = 11f, Steers = 0.35f;

    /// <summary>Where he rides, in metres from his first place.</summary>
    public List<Vector3> way = [];

    /// <summary>At which corners of it he waits, counted from 1; at the last one always, unless he gets away.</summary>
    public List<int> stops = [];

    /// <summary>Metres a second at most, and how quickly he gets there.</summary>
    public float speed = 14f;
    public float acceleration = 6f;
    public float brakes = 9f;

    /// <summary>How far ahead he likes to be, and how near one has to come before he leaves a stop.</summary>
    public float lead = 22f;
    public float waitsFor = 9f;

    /// <summary>How far he rides from side to side: whoever is right behind him sees him past his own shoulders.</summary>
    public float weaves;

    /// <summary>Seconds that he has something to do at each stop.</summary>
    public float stays;

    /// <summary>Whether nobody catches him: behind his last stop he is gone.</summary>
    public bool getsAway;

    /// <summary>Whether he overtakes the player wherever that one is on his way: then nobody rides a part of it twice.</summary>
    public bool overtakes;

    /// <summary>What is heard when he leaves a stop.</summary>
    public string horn = "";

    [Inject] private DialogueNotices _notices = null!;
    [Inject] private AudioManager _audio = null!;
    [Inject] private MotorcycleManager _ride = null!;

    private readonly List<Vector3> _points = [];
    private readonly List<int> _halts = [];
    private Vector3 _home;
    private float _at, _pace, _aside;
    private int _player, _passed;
    private double _waitsSince, _stoppedAt;
    private bool _isThere, _goesBack;

    /// <summary>How many stops he has left behind.</summary>
    public int Stop { get; private set; }

    public bool IsWaiting { get; private set; } = true;

    /// <summary>A point for each metre of his way.</summary>
    internal IReadOnlyList<Vector3> Points => _points;

    public override bool IsUnderWay => Step.IsOpen;

    /// <summary>Whether no stop lies before him any more, only the distance.</summary>
    public bool IsLeaving => getsAway && NextHalt >= End;

    public override bool MayLeave => _isThere || !Step.IsOpen;

    internal override bool IsOffered => _isThere && !getsAway;

    private bool IsFleeing => getsAway || _goesBack;

    private float End => _points.Count - 1;

    private float NextHalt => !_goesBack && Stop - 1 + _passed < _halts.Count && Stop > 0 ? _halts[Stop - 1 + _passed] : End;

    protected override void OnWake()
    {
        _home = Transform.Position;
        Draw();
        GoRound();
    }

    protected override void OnStart() => Step.BelongToTown(Object);

    protected override void OnFrame()
    {
        base.OnFrame();
        if (Time.FrameTime <= 0f || Player is not { } player || (!_isThere && (_notices.Running != null || !Step.IsOpen)))
        {
            return;
        }

        Vector3 here = player.Transform.Position;
        Follow(here);
        float away = Maths.Level(here - Transform.Position).Length();
        if (IsWaiting && !_isThere)
        {
            Wait(Stop == 0 && overtakes ? HasVehicle ? 0f : float.PositiveInfinity : away);
        }
        else
        {
            Ride(away);
        }
    }

    private protected override void OnBegun()
    {
        _waitsSince = _stoppedAt = Time.Now;
        if (overtakes && Player is { } player)
        {
            ComeBehind(player.Transform.Position);
        }
    }

    /// <summary>Whoever has nothing more to say doesn't stay: he turns in the road, and rides back the way he came.</summary>
    private protected override void OnEnded()
    {
        if (!_isThere || getsAway || Step.Spawn.talk.Length > 0)
        {
            return;
        }

        Vector3 from = Transform.Position, ahead = Transform.Forward, right = Transform.Right;
        float side = Host.Physics.TouchesSphere(from + right * (2f * TurnsWithin) + Vector3.UnitY * Chest, Room, Layers.Closed) ? -TurnsWithin : TurnsWithin;
        _points.Reverse();
        for (int i = 0; i < Math.Min(_points.Count, (int)Straightens); i++)
        {
            _points[i] += right * (2f * side * (1f - Maths.SmoothStep(0f, Straightens, i)));
        }

        _points.InsertRange(0, Enumerable.Range(0, TurnPieces).Select(piece =>
        {
            float angle = MathF.PI * piece / TurnPieces;
            return from + right * (side * (1f - MathF.Cos(angle))) + ahead * (TurnsWithin * MathF.Sin(angle));
        }));
        (_at, _pace, _aside, _player, _goesBack, IsWaiting) = (0f, 0f, 0f, 0, true, false);
        Get<Biker>()?.IsFollowed = false;
    }

    private protected override void OnInterrupted()
    {
        (_at, _pace, _aside, _passed, Stop, IsWaiting, _isThere) = (0f, 0f, 0f, 0, 0, true, false);
        Get<Biker>()?.IsFollowed = true;
        Place();
    }

    private bool IsOvertaken => _player > _at + Overtaken;

    private bool HasVehicle => Step.Progress?.requiredVehicleKind is null or VehicleKind.None || Step.Progress.requiredVehicleKind == _ride.MountedVehicleKind;

    private void ComeBehind(Vector3 player)
    {
        _player = 0;
        for (int i = 1; i < _points.Count; i++)
        {
            _player = Away(i, player) < Away(_player, player) ? i : _player;
        }

        if (Away(_player, player) < BesideWay)
        {
            _at = MathF.Max(0f, MathF.Min(_player, End - ComesFrom) - ComesFrom);
            Stop = 0;
            _pace = MathF.Max(0f, _ride.Speed);
            _passed = _halts.Count(halt => halt <= _player);
            Place();
        }
    }

    /// <summary>How far along the way the player is.</summary>
    private void Follow(Vector3 player)
    {
        while (_player + 1 < _points.Count && Away(_player + 1, player) <= Away(_player, player))
        {
            _player++;
        }

        while (_player > 0 && Away(_player - 1, player) < Away(_player, player))
        {
            _player--;
        }
    }

    private float Away(int point, Vector3 place) => Maths.Level(_points[point] - place).Length();

    private void Wait(float away)
    {
        if ((away < waitsFor || (Stop > 0 && IsOvertaken)) && Time.Now - _stoppedAt >= (Stop == 0 ? 0f : stays))
        {
            IsWaiting = false;
            if (Stop++ == 0)
            {
                SayAll("start");
            }

            if (horn.Length > 0)
            {
                _audio.PlaySFXAtPosition(horn, Transform.Position, Transform);
            }
        }
        else if (Time.Now - _waitsSince > Patience)
        {
            _waitsSince = Time.Now;
            Say("wait");
        }
    }

    private void Ride(float away)
    {
        float time = Time.FrameTime, halt = NextHalt, left = halt - _at, hurry = IsOvertaken ? Hurries : 1f;
        bool isLast = halt >= End;

        // Before corners and stops he brakes in time, and for whoever falls behind he has patience, unless he flees.
        float allowed = isLast && IsFleeing ? speed : MathF.Min(speed * Overtakes * hurry, MathF.Sqrt(2f * brakes * MathF.Max(0f, left)));
        for (float ahead = 0f; ahead < 16f; ahead += 4f)
        {
            float bend = Maths.Angle(DirectionAt(_at + ahead), DirectionAt(_at + ahead + 3f)) * Maths.DegreesToRadians / 3f;
            allowed = MathF.Min(allowed, hurry * MathF.Sqrt(Grip / MathF.Max(bend, 0.001f) + 2f * brakes * ahead * 0.5f));
        }

        if (!(isLast && IsFleeing))
        {
            allowed = MathF.Min(allowed, MathF.Max(Creeps, speed * (Overtakes * hurry - Spares * MathF.Max(0f, _at - _player) / lead)));
        }

        _pace = Maths.MoveToward(_pace, allowed, (allowed > _pace ? acceleration * hurry : brakes * 1.3f) * time);
        _aside = Maths.MoveToward(_aside, PastPlayer(), Steers * _pace * time);
        _at = MathF.Min(halt, _at + MathF.Max(_pace, left > 0.05f ? 0.3f : 0f) * time / Grain);
        Place();
        if (isLast && IsFleeing && away > Gone)
        {
            Arrive(away);
        }

        if (halt - _at > 0.06f)
        {
            return;
        }

        _pace = 0f;
        if (isLast)
        {
            Arrive(away);
        }
        else
        {
            (IsWaiting, _waitsSince, _stoppedAt) = (true, Time.Now, Time.Now);
            SayAll(Stop + _passed);
        }
    }

    private void Arrive(float away)
    {
        if (!_isThere && (getsAway || away < waitsFor))
        {
            _isThere = true;
            if (getsAway)
            {
                Say("gone");
            }

            Finish();
        }
    }

    private void Place()
    {
        Vector3 place = PointAt(_at) + RightAt(_at) * _aside;
        Vector3 from = place with { Y = MathF.Max(place.Y, Transform.Position.Y) + Drop * 0.5f };
        place.Y = Host.Physics.Ray(from, -Vector3.UnitY, Drop, Layers.Ground, out Hit ground) ? ground.Point.Y : place.Y;
        Transform.Place(place, Maths.Turn(Maths.Yaw(DirectionAt(_at))));
    }

    /// <summary>How far beside his own way he has to be, so that he doesn't ride through whoever stands or rides there.</summary>
    private float PastPlayer()
    {
        if (Player is not { } player)
        {
            return 0f;
        }

        Vector3 point = PointAt(_at), right = RightAt(_at), there = Maths.Level(player.Transform.Position - point);
        float ahead = Vector3.Dot(there, DirectionAt(_at)), side = Vector3.Dot(there, right);
        if (ahead is < -BesidePlayer or > SeesPlayer || MathF.Abs(side) >= BesidePlayer)
        {
            return 0f;
        }

        // Once he has begun to pass him on one side he stays there, unless something stands in his way.
        float past = (_aside != 0f ? _aside > 0f : side < 0f) ? side + BesidePlayer : side - BesidePlayer, other = past > side ? side - BesidePlayer : side + BesidePlayer;
        return IsClosed(past) && !IsClosed(other) ? other : past;

        bool IsClosed(float by) => Host.Physics.TouchesSphere(point + right * by + Vector3.UnitY * Chest, Room, Layers.Closed);
    }

    private Vector3 RightAt(float at) => Vector3.Cross(Vector3.UnitY, DirectionAt(at));

    private Vector3 PointAt(float at)
    {
        int before = Math.Clamp((int)at, 0, _points.Count - 1);
        return Vector3.Lerp(_points[before], _points[Math.Min(before + 1, _points.Count - 1)], Maths.Clamp01(at - before));
    }

    private Vector3 DirectionAt(float at) => Maths.Normalize(Maths.Level(PointAt(MathF.Min(at + LooksAhead, End)) - PointAt(MathF.Min(at, End - 1f) - LooksAhead * 0.5f)));

    /// <summary>The way as it is ridden: round its corners, a point every metre.</summary>
    private void Draw()
    {
        _points.Clear();
        _halts.Clear();
        Vector3 from = _home;
        for (int i = 0; i < way.Count; i++)
        {
            Vector3 corner = _home + way[i];
            if (i + 1 == way.Count || stops.Contains(i + 1))
            {
                Line(from, corner);
                from = corner;
                if (i + 1 < way.Count)
                {
                    _halts.Add(_points.Count);
                }

                continue;
            }

            Vector3 next = _home + way[i + 1];
            float cut = MathF.Min(CutsCorner, 0.45f * MathF.Min(Vector3.Distance(from, corner), Vector3.Distance(corner, next)));
            Vector3 enters = corner + Maths.Normalize(from - corner) * cut, leaves = corner + Maths.Normalize(next - corner) * cut;
            Line(from, enters);
            int pieces = Math.Max(2, (int)(cut * 1.7f / Grain));
            for (int piece = 0; piece < pieces; piece++)
            {
                float share = (float)piece / pieces;
                _points.Add(Vector3.Lerp(Vector3.Lerp(enters, corner, share), Vector3.Lerp(corner, leaves, share), share));
            }

            from = leaves;
        }

        _points.Add(from);
    }

    /// <summary>From side to side, and past whatever stands there: on the side where that is nearer, and back again.</summary>
    private void GoRound()
    {
        float[] aside = [.. Enumerable.Range(0, _points.Count).Select(at => weaves * MathF.Sin(at * MathF.Tau / WeaveLength))];
        Vector3[] sideways = [.. Enumerable.Range(0, _points.Count).Select(at => Vector3.Cross(Vector3.UnitY, Maths.Normalize(Maths.Level(_points[Math.Min(at + 1, _points.Count - 1)] - _points[Math.Max(at - 1, 0)]))))];
        for (int i = 1; i < _points.Count; i++)
        {
            Vector3 level = _points[i] with { Y = _points[i - 1].Y };
            _points[i] = level with { Y = Host.Navigation.Nearest(level, Drop, out Vector3 ground) ? ground.Y : level.Y };
        }

        for (int i = 0; i < _points.Count; i++)
        {
            if (IsFree(i, 0f))
            {
                continue;
            }

            int last = i;
            for (int next = i + 1; next < _points.Count && next <= last + Swerves; next++)
            {
                last = IsFree(next, 0f) ? last : next;
            }

            for (float by = TriesEach; by <= Farthest; by = by > 0f ? -by : TriesEach - by)
            {
                if (Enumerable.Range(i - Berth, last - i + 1 + 2 * Berth).All(at => IsFree(Math.Clamp(at, 0, _points.Count - 1), by)))
                {
                    for (int at = Math.Max(0, i - Berth - Swerves); at < Math.Min(_points.Count, last + Berth + Swerves); at++)
                    {
                        aside[at] += by * Maths.SmoothStep(0f, Swerves, Swerves - MathF.Max(0f, MathF.Max(i - Berth - at, at - last - Berth)));
                    }

                    break;
                }
            }

            i = last;
        }

        for (int i = 0; i < _points.Count; i++)
        {
            _points[i] += sideways[i] * aside[i];
        }

        bool IsFree(int at, float by) => !Host.Physics.TouchesSphere(_points[at] + sideways[at] * (aside[at] + by) + Vector3.UnitY * Chest, Room, Layers.Closed);
    }

    private void Line(Vector3 from, Vector3 to)
    {
        int pieces = Math.Max(1, (int)(Vector3.Distance(from, to) / Grain));
        for (int piece = 0; piece < pieces; piece++)
        {
            _points.Add(Vector3.Lerp(from, to, (float)piece / pieces));
        }
    }
}
