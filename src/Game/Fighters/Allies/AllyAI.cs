using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Friends.Sparring;
using Corvane.Game.Interaction;
using Corvane.Game.Player;
using Corvane.Game.Social;
using Corvane.Game.Talk;
using Corvane.Game.Things.Clothes;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Fighters.Allies;

/// <summary>A friend: he walks beside the player, fights somebody else than he does, and is helped up when he has fallen.</summary>
public sealed partial class AllyAI : BaseCharacterAI, IFighter
{
    /// <summary>He goes when the player is this far, in metres, and stands when he has come this near to his own place.</summary>
    private const float StartsAt = 2.9f, Arrived = 0.45f;

    /// <summary>With a player who runs he sets off at once.</summary>
    private const float Hurries = 2.5f;

    /// <summary>To a place so near nobody runs who is awaited by somebody who stands.</summary>
    private const float Strolls = 4f, Strolling = 1.5f;

    /// <summary>He heads for a spot this far beyond his own, and farther the faster they go: whoever arrives slows down.</summary>
    private const float Ahead = 1.6f, AheadSeconds = 0.5f;

    /// <summary>By this share less for each metre that he is beside his place, but always a step ahead of where he is.</summary>
    private const float BesideFirst = 0.75f, LeastAhead = 0.8f;

    /// <summary>So far he may be from his place while the player stands.</summary>
    private const float Beside = 1.3f;

    /// <summary>So far from where the ground ends he has his place, if there is room.</summary>
    private const float FromWalls = 0.35f;

    /// <summary>Those who look on stand so far apart.</summary>
    private const float Outside = 0.85f;

    /// <summary>Somebody who has moved within so many seconds while he is busy is going somewhere with it: one goes along.</summary>
    private const double GoesWithIt = 2.5;

    /// <summary>So long nobody leaves his side of the player for what stands there: they are past it by then.</summary>
    private const double PassesPosts = 0.9;

    /// <summary>Whoever is faded stays so until he stands so much farther beside the line.</summary>
    private const float StaysFaded = 1.3f;

    /// <summary>So near the line from the lens to the player he hides him; and what the player looks at, so much farther beside it, if he stands well before him.</summary>
    private const float InTheWay = 0.75f, HidesStreet = 1.5f, WellBefore = 1.1f;

    /// <summary>Somebody so near behind the player, and so little beside the line, isn't seen himself.</summary>
    private const float RightBehind = 2.2f, Unseen = 0.7f;

    /// <summary>Nobody walks about while the player only turns his view past him.</summary>
    private const float LetsLook = 0.5f;

    /// <summary>For so many seconds after a talk, a journey or a cut nobody has seen yet where he stands.</summary>
    private const double Unnoticed = 0.3;

    /// <summary>A lens that moves so far at once, and so many metres a second, has been cut to.</summary>
    private const float LeastCut = 1f, CutSpeed = 40f;

    /// <summary>How fast he makes up for each metre that he lags, and how fast at most.</summary>
    private const float CatchUp = 2f, Fastest = 8f, SpeedRate = 5f, LeastStep = 0.3f;

    /// <summary>How far beyond the player he watches a friendly match, and from where on he stands before the lens.</summary>
    private const float Watches = 3.4f, WatchesBeside = 1.3f, BeforeLens = 0.4f, ClearsOff = 3.2f;

    /// <summary>Whoever walks towards him within so many metres, and past him so closely, finds him stepping aside; who has to push gets by at once.</summary>
    private const float ComesNear = 1.7f, Brushes = 0.7f, Apart = 0.6f, StepsAside = 2.6f, Patience = 0.08f;

    /// <summary>Where he looks on while the player plays with somebody: a step behind him, on the side without the lens.</summary>
    private const float LooksOnBehind = 0.9f, LooksOnBeside = 1.5f, GameLength = 7f, GameWidth = 1.2f, LooksOnWithin = 1.5f, BehindLens = 0.8f;

    /// <summary>Which part of a step he lags behind the player's, and by how much he goes quicker or slower for it.</summary>
    private const float OutOfStep = 0.27f, MostOutOfTime = 0.1f;

    /// <summary>Between two rounds he keeps an eye on whoever is nearer than this.</summary>
    private const float ReadyWithin = 15f;

    /// <summary>So far away he has lost him: then he is simply there again, where nobody looks.</summary>
    private const float Lost = 28f;

    private const double PlanInterval = 0.15, ChoiceInterval = 0.3, ArrivalSeconds = 0.5;

    public CharacterBaseStats? characterData;

    /// <summary>Comes along from the start; otherwise somebody has to ask him.</summary>
    [Authored] private bool _followsAtOnce = true;

    /// <summary>How many times longer he waits before he strikes at a leader, so that the player has to deal with him.</summary>
    public float pauseWithLeaders = 1f;

    [Inject] private AllyAIManager _allies = null!;
    [Inject] private SparringController _sparring = null!;
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private Elbowroom _elbowroom = null!;
    [Inject] private Sight _sight = null!;
    [Inject] private PlacesBeside _besides = null!;
    [Inject] private PlacesInReach _placesInReach = null!;
    [Inject] private Company _waiting = null!;

    /// <summary>Whoever can be played walks and runs in his own way, also beside somebody else.</summary>
    private static readonly string[] s_ownGaits = ["stroll", "walk", "jog", "run"];

    private Mixer? _fightGaits;
    private Mixer? _calmGaits;
    private MotionClip? _ownBearing;
    private MotionClip? _cheer;
    private Attention? _attention;
    private Vector3 _plannedFor;
    private double _nextPlanAt;
    private float _followSpeed;
    private bool _isFollowing;
    private float _inTheWayFor;
    private double _noticedAt;
    private Vector3 _lens;

    /// <summary>Whether he has only just been sent for: then no picture has changed under which he could be there at once.</summary>
    private bool _hasJustCome;
    private double _nextChoiceAt, _arrivesUntil, _hadPlaceAt, _playerWentAt = double.NegativeInfinity;
    private bool _hasPlace;
    private Vector3 _playerWasAt;
    private float _pushedSpeed;
    private PersonFigure? _figure;
    private WayPast? _wayPast;

    /// <summary>What he does of his own will.</summary>
    public enum Task
    {
        Follow,
        Wait,
        Approach,
        Strike,
    }

    [NotAuthored] public Task Doing { get; private set; }

    [NotAuthored] public bool ShouldFollowPlayer { get; private set; }

    [NotAuthored] public int MaxHealth { get; private set; }

    /// <summary>His place beside the player as the lens sees it: metres to the right and ahead. Zero: none yet.</summary>
    [NotAuthored] public Vector2 Place { get; private set; }

    private Transform? Player => _players.PlayerTransform;

    private protected override string PersonId => characterData?.characterId ?? "";

    public void EnableFollowPlayer() => ShouldFollowPlayer = true;

    public void WaitHere()
    {
        ShouldFollowPlayer = false;
        StandStill();
    }

    protected override void OnEnable()
    {
        base.OnEnable();
        _enemies.RegisterAlly(this);
        _notices.Finished += Return;
        Return();
        _hasJustCome = true;
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        _wayPast?.Close();
        _waiter?.Stop();
        _enemies.UnregisterAlly(this);
        _notices.Finished -= Return;
    }

    private void Return() => (_noticedAt, _nextChoiceAt, _hasJustCome) = (Time.Now + Unnoticed, 0.0, false);

    /// <summary>He has come with the player, through a door or from afar: as soon as the lens stands, he is at his place.</summary>
    internal void ArriveBeside() => _arrivesUntil = Time.Now + ArrivalSeconds;

    protected override void OnStart()
    {
        base.OnStart();
        ShouldFollowPlayer = _followsAtOnce;
        MaxHealth = CurrentHealth = (int)(FullHealth * (Difficulty?.healthMultiplier ?? 1f));
        healthBar?.SetMaxHealth(MaxHealth);
        _attention = Get<Attention>();
        string idle = CurrentStance?.IdleCombatAnimation?.Name ?? "street_idle";
        _ownBearing = Host.Animation.ClipOf(idle);
        _fightGaits = GaitsOf([idle, "walk_fwd", .. FightingGaits]);
        _calmGaits = Host.Animation.Clips.Find($"{PersonId}_run") == null ? GaitsOf("idle", "walk", "run") : GaitsOf(["idle", .. s_ownGaits.Select(gait => $"{PersonId}_{gait}")]);
        _cheer = Host.Animation.ClipOf("stand_cheer");
        string body = Host.Services.Resolve<Talks>()?.BodyOf(PersonId) is { Length: > 0 } dressed ? dressed : PersonId;
        _figure = GetBelow<PersonFigure>(true);
        if (_figure is { } figure && Host.Assets.Has<PersonModel>(body))
        {
            figure.Person = body;
            Host.Services.Resolve<SkinManager>()?.Dress(figure);
        }
    }

    protected override void OnFrame()
    {
        bool isFighting = Doing != Task.Follow || _enemies.IsFightOn || _fights.IsCombatModeEnabled;
        (Gaits, Bearing) = (isFighting ? _fightGaits : _calmGaits, isFighting ? _ownBearing : null);
        base.OnFrame();
        if (Time.FrameTime <= 0f)
        {
            return;
        }

        if (Host.Cameras.Main is { View.Position: var eye })
        {
            if (_lens != default && Vector3.Distance(eye, _lens) > MathF.Max(LeastCut, CutSpeed * Time.FrameTime))
            {
                Return();
            }

            _lens = eye;
        }

        _wayPast ??= _characterController is { } body ? new WayPast(body, Patience) : null;
        _wayPast?.Watch(_players.PlayerManager, TargetEnemy == null);
        LookAround(isFighting || IsDead || !Body.IsFree);
        SeePlayerGo();
        Fade(!isFighting && !IsDead);
        if (IsDead)
        {
            WaitForHelp();
            return;
        }

        FindEnemyTarget();
        if (TargetEnemy != null)
        {
            AtEase = Relax(false);
            Fight(Time.FrameTime);
        }
        else
        {
            StopFighting();
            CatchBreath();
            AtEase = IsPlayersMatch ? _cheer : Relax(!_isFollowing && !_fights.IsCombatModeEnabled);
            if (_fights.IsInCombatIntro)
            {
                // He has been put where he hides neither of the two.
                StandStill();
            }
            else if ((_sparring.State != SparringState.Idle || _enemies.IsFightOn) && Player is { } player && Host.Cameras.Main is { } camera)
            {
                Watch(player, camera.View);
            }
            else if (_players.PlayerManager is { IsRiding: true, Transform: var rider })
            {
                FollowRider(rider);
            }
            else if (_players.PlayerManager is { IsHeldByOthers: true } && Time.Now - _playerWentAt > GoesWithIt && Host.Cameras.Main is { } lens)
            {
                LookOn(_players.PlayerTransform!, lens.View);
            }
            else
            {
                Follow();
            }
        }
    }

    /// <summary>Until he has got out of the way he isn't drawn where the lens sees the player through him.</summary>
    private void Fade(bool isWalking)
    {
        if (_figure is { } figure)
        {
            float slack = figure.IsInTheWay ? StaysFaded : 1f;
            figure.IsInTheWay = isWalking && Player is { } player && Host.Cameras.Main is { } lens && (PlacesBeside.Covers(Transform.Position, lens.View.Position, player.Position, slack)
                || (PlayerSpeed < LeastStep && _placesInReach.Brought is { MeantAt: var there } && Maths.Level(there - Transform.Position).Length() > Apart && PlacesBeside.Covers(Transform.Position, lens.View.Position, there, slack)));
        }
    }

    /// <summary>Each has a place of his own beside the player, where the picture has room for him.</summary>
    private void Follow()
    {
        if (!ShouldFollowPlayer || Player is not { } player || !Body.IsFree)
        {
            return;
        }

        Vector3 way = Maths.Level(player.Position - Transform.Position);
        float distance = way.Length();
        bool isStanding = PlayerSpeed < LeastStep, arrives = Time.Now < _arrivesUntil;
        CameraView? view = Host.Cameras.Main?.View;
        Vector3 eye = view?.Position ?? player.Position - player.Forward * StartsAt, facing = Maths.Normalize(Maths.Level(view?.Forward ?? player.Forward));
        if (arrives || Time.Now >= _nextChoiceAt)
        {
            Vector2 mine = arrives ? default : Place;
            bool isFound = _besides.Find(this, player.Position, eye, facing, arrives ? null : Transform.Position, !isStanding, ref mine);
            bool keepsSide = isFound && (isStanding || mine.X * Place.X >= 0f);
            _hadPlaceAt = keepsSide || !_hasPlace ? Time.Now : _hadPlaceAt;
            if (keepsSide || Time.Now - _hadPlaceAt > PassesPosts || !_hasPlace)
            {
                (Place, _hasPlace) = (mine, isFound);
            }

            _nextChoiceAt = Time.Now + ChoiceInterval;
        }

        _inTheWayFor = isStanding && view is { } seen && (IsInLine(Transform.Position, seen, player.Position) || _besides.HidesWhatCounts(Transform.Position, eye, player.Position, Transform.Position) || HidesFriend(eye)) ? _inTheWayFor + Time.FrameTime : 0f;
        bool isInTheWay = _hasPlace && _inTheWayFor > LetsLook;
        Vector3 place = _hasPlace ? PlacesBeside.At(player.Position, facing, Place) : player.Position;
        float left = Maths.Level(place - Transform.Position).Length();
        if (distance > Lost || (_hasPlace && ((arrives && left > Arrived) || (_inTheWayFor > 0f && Time.Now < _noticedAt))))
        {
            // Whoever has been left behind comes running, and isn't suddenly there. After a journey he has come along.
            ComeBack(arrives || (Time.Now < _noticedAt && !(_hasJustCome && distance > Lost)) ? place : _sight.FindHidden(player.Position) ?? place);
            return;
        }

        // Whoever runs with him runs on: one who stopped for having arrived would soon be behind him, and fill the picture.
        _isFollowing = isInTheWay ? left > Arrived : isStanding ? left > (distance > StartsAt ? Arrived : Beside) && (_isFollowing || distance > StartsAt) : _isFollowing || distance > StartsAt || PlayerSpeed > Hurries;
        if (!_isFollowing)
        {
            _followSpeed = 0f;
            StandStill();
            Vector3 look = LookWhileStanding(player, way, eye);
            if (_fights.IsCombatModeEnabled && FindNext() is { } next)
            {
                TurnTo(next.Position - Transform.Position, 240f);
            }
            else if (distance > 0.5f && Maths.Angle(Maths.Level(Transform.Forward), look) > (_waiter?.Partner == null ? 50f : NearlyThere))
            {
                TurnTo(look, 160f);
            }

            return;
        }

        // His own pace follows slowly, so that he neither runs into the player nor falls back by fits and starts.
        Vector3 ahead = isStanding ? Vector3.Zero : Maths.Normalize(Maths.Level(player.Forward));
        float lag = ahead == Vector3.Zero ? left : Vector3.Dot(place - Transform.Position, ahead);
        float wanted = Math.Clamp(PlayerSpeed + lag * CatchUp, 0.9f, isStanding && left < Strolls ? Strolling : Fastest);
        if (!isStanding)
        {
            // Whoever comes up from behind gets beside him first, and runs ahead from there.
            Vector3 off = Transform.Position - place;
            float along = Vector3.Dot(off, ahead), beside = Maths.Level(off - ahead * along).Length();
            place += ahead * MathF.Max((Ahead + PlayerSpeed * AheadSeconds) * (1f - BesideFirst * Maths.Clamp01(beside)), along + LeastAhead);
        }

        _followSpeed += (wanted - _followSpeed) * (1f - MathF.Exp(-SpeedRate * Time.FrameTime));
        if (_agent != null)
        {
            _agent.Speed = _followSpeed;
        }

        if (Time.Now >= _nextPlanAt && Vector3.DistanceSquared(place, _plannedFor) > 0.04f)
        {
            (_nextPlanAt, _plannedFor) = (Time.Now + PlanInterval, place);
            GoTo(Host.Navigation.Nearest(place, 1f, out Vector3 ground) ? BesideWalls(ground) : isStanding && distance < StartsAt ? Transform.Position : player.Position, _followSpeed);
        }

        TurnTo(PlanarVelocity.LengthSquared() > 0.09f ? PlanarVelocity : way, 300f);
    }

    /// <summary>Nobody runs along a fence with his shoulder, or stands with his back in it.</summary>
    private Vector3 BesideWalls(Vector3 place) =>
        Host.Navigation.NearestEdge(place, FromWalls, out float gap, out _, out Vector3 inwards) && Host.Navigation.Nearest(place + inwards * (FromWalls - gap), 0.2f, out Vector3 free) ? free : place;

    /// <summary>Two who run beside each other and lift the same leg at the same time look like one and his copy.</summary>
    private protected override float StrideTempo(ClipState gaits)
    {
        if (Doing != Task.Follow || PlayerSpeed < LeastStep || Player?.Object.Get<ClipPlayer>()?.Current is not { Clip: null } steps)
        {
            return 1f;
        }

        float behind = steps.NormalizedTime - gaits.NormalizedTime - OutOfStep;
        return 1f + Math.Clamp((behind - MathF.Round(behind)) * 0.5f, -MostOutOfTime, MostOutOfTime);
    }

    /// <summary>Who will be next to fight, where one round is over: friends stay ready for him.</summary>
    private Transform? FindNext()
    {
        Transform? nearest = null;
        float least = ReadyWithin;
        IReadOnlyList<EnemyAI> all = _enemies.GetActiveEnemies();
        for (int i = 0; i < all.Count; i++)
        {
            float distance = all[i].IsDead ? float.MaxValue : Vector3.Distance(all[i].Transform.Position, Transform.Position);
            (nearest, least) = distance < least ? (all[i].Transform, distance) : (nearest, least);
        }

        return nearest;
    }

    /// <summary>Whether the player has somebody before him with whom nobody else may interfere.</summary>
    private bool IsPlayersMatch => _sparring.State != SparringState.Idle || _enemies is { IsFightOn: true, Standing: > 0 };

    /// <summary>Whether somebody at a place stands between the lens and the player, or hidden right behind him.</summary>
    private static bool IsInLine(Vector3 place, in CameraView view, Vector3 player)
    {
        Vector3 sight = Maths.Level(player - view.Position), own = Maths.Level(place - view.Position);
        float along = Vector3.Dot(own, Maths.Normalize(sight)), before = sight.Length() - along;
        float beside = (own - Maths.Normalize(sight) * along).Length();
        return before < 0f ? before > -RightBehind && beside < Unseen : along > 0f && before > BeforeLens && beside < (before > WellBefore ? HidesStreet : InTheWay);
    }

    /// <summary>Friends watch a match, and a fight that is the player's alone, from its far side: whoever stands on this one hides it.</summary>
    private void Watch(Transform player, in CameraView view)
    {
        if (!Body.IsFree)
        {
            return;
        }

        Vector3 sight = Maths.Normalize(Maths.Level(player.Position - view.Position)), match = Maths.Level(player.Position - Transform.Position);
        Vector3 aside = Maths.Normalize(Vector3.Cross(Vector3.UnitY, sight)) * (_allies.IndexOf(this) % 2 == 0 ? WatchesBeside : -WatchesBeside);
        Vector3 place = player.Position + sight * Watches + aside;
        float left = Maths.Level(place - Transform.Position).Length();
        _isFollowing = _isFollowing ? left > Arrived : Vector3.Dot(-match, sight) < BeforeLens;
        LookOnFrom(place, match);
    }

    /// <summary>What the player plays with somebody is for two, and nobody stands between them.</summary>
    private void LookOn(Transform player, in CameraView view)
    {
        if (!ShouldFollowPlayer || !Body.IsFree)
        {
            return;
        }

        Vector3 ahead = Maths.Level(player.Forward), own = Maths.Level(Transform.Position - player.Position);
        float along = Vector3.Dot(own, ahead);
        Vector3 beside = player.Right * (Vector3.Dot(view.Position - player.Position, player.Right) > 0f ? -1f : 1f);
        Vector3 place = player.Position - ahead * LooksOnBehind + beside * (LooksOnBeside + _allies.IndexOf(this) * Outside);
        bool isInTheWay = (along is > 0f and < GameLength && (own - ahead * along).Length() < GameWidth) || IsInLine(Transform.Position, view, player.Position);
        if (!Host.Navigation.Nearest(place, LooksOnWithin, out Vector3 ground) || IsInLine(ground, view, player.Position))
        {
            // With a wall at the player's back the only room is behind the lens.
            place = view.Position - Maths.Normalize(Maths.Level(player.Position - view.Position)) * BehindLens + beside * (_allies.IndexOf(this) * Outside);
            place.Y = player.Position.Y;
        }

        if (isInTheWay && Time.Now < _noticedAt)
        {
            ComeBack(place);
        }

        _isFollowing = _isFollowing ? Maths.Level(place - Transform.Position).Length() > Arrived : isInTheWay;
        LookOnFrom(place, ahead);
    }

    /// <summary>Stands still where he hides nobody, else goes there.</summary>
    private void LookOnFrom(Vector3 place, Vector3 look)
    {
        if (!_isFollowing)
        {
            StandStill();
            TurnTo(look, 160f);
            return;
        }

        if (Time.Now >= _nextPlanAt)
        {
            _nextPlanAt = Time.Now + PlanInterval;
            GoTo(Host.Navigation.Nearest(place, LooksOnWithin, out Vector3 ground) ? ground : Transform.Position, ClearsOff);
        }

        TurnTo(PlanarVelocity.LengthSquared() > 0.09f ? PlanarVelocity : look, 300f);
    }

    /// <summary>Out of the way of a player who walks towards him, and out of one who has stopped halfway past him.</summary>
    private Vector3 StepAside()
    {
        if (_players.PlayerManager is not { IsRiding: var isRiding } player)
        {
            return Vector3.Zero;
        }

        if (isRiding)
        {
            return OutOfLane(player.Transform);
        }

        Vector3 ahead = Maths.Level(player.Transform.Forward), own = Maths.Level(Transform.Position - player.Transform.Position);
        if (player.Speed < LeastStep)
        {
            return own.Length() > Apart ? Vector3.Zero : (own.LengthSquared() > 1e-4f ? Maths.Normalize(own) : player.Transform.Right) * StepsAside;
        }

        float along = Vector3.Dot(own, ahead);
        Vector3 off = own - ahead * along;
        return along is <= 0f or > ComesNear || off.Length() > Brushes ? Vector3.Zero
            : (off.LengthSquared() > 1e-4f ? Maths.Normalize(off) : player.Transform.Right) * StepsAside;
    }

    private float PlayerSpeed => _players.PlayerManager is not { } player ? 0f : player.IsHeldByOthers ? _pushedSpeed : player.Speed;

    /// <summary>What he pushes or carries takes him along without a step of his own.</summary>
    private void SeePlayerGo()
    {
        const float Jump = 12f;
        Vector3 place = Player?.Position ?? _playerWasAt;
        float speed = Maths.Level(place - _playerWasAt).Length() / Time.FrameTime;
        (_pushedSpeed, _playerWasAt) = (speed < Jump ? speed : 0f, place);
        _playerWentAt = PlayerSpeed > LeastStep ? Time.Now : _playerWentAt;
    }

    /// <summary>Is there at once, where nobody sees him come.</summary>
    internal void TakePlace(Vector3 place, float yaw)
    {
        ComeBack(place);
        Transform.Rotation = Maths.Turn(yaw);
    }

    private void ComeBack(Vector3 place)
    {
        if (Host.Navigation.Nearest(place, 2f, out Vector3 ground) && _agent?.Warp(ground = _elbowroom.Near(ground, Transform)) == true)
        {
            Transform.Position = ground + Vector3.UnitY * 0.05f;
        }
    }
}
