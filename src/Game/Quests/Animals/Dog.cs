using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Animation.Animals;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Quests.Watching;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Animals;

/// <summary>
/// A dog who has decided to come along. He walks where the player has walked, so nothing stands in his way, sits down when the
/// player stops, and goes no farther from home than he likes. With something in his mouth he runs ahead instead, from stop to
/// stop, and comes along once the matter is settled.
/// </summary>
public sealed class Dog : StepPart
{
    private const float StepLength = 0.35f, TurnsDegrees = 420f;
    private const float WalkSpeed = 2.2f, RunSpeed = 6.5f, FleeingSpeed = 7.5f;

    /// <summary>So near nobody gets to him before his last stop.</summary>
    private const float StartlesWithinMetres = 5.5f;

    /// <summary>At the last one he keeps out of reach until somebody tells how he is won over: by sitting down.</summary>
    private const float ReachMetres = 2.3f, SidestepMetres = 3.2f;
    private const int StepsAside = 2;

    private const float SitsAfterSeconds = 1.2f;

    /// <summary>Nearer to whoever has fallen he would sit in him; so far he moves away, and so often he looks.</summary>
    private const float BesideFallen = 1.1f, MakesWayMetres = 1.7f;
    private const double LooksEverySeconds = 0.4;

    private const string Sits = "beast_sit", SitsDown = "beast_sitdown";

    /// <summary>From the joint of his jaw to what he holds between his teeth.</summary>
    private static readonly Vector3 InMouth = new(0f, -0.01f, 0.07f);

    /// <summary>Who comes along with others has so much room behind and beside the one before, in rows of three.</summary>
    private const float RowMetres = 0.95f, BesideMetres = 0.6f;
    private const int InRow = 3;

    /// <summary>Nearer than this his tail shows how glad he is.</summary>
    private const float GladWithinMetres = 5f, HearsWithinMetres = 2.5f;

    /// <summary>Behind whom he walks he keeps so much room.</summary>
    public float heel = 1.5f;

    /// <summary>So near somebody has to come before he gets up.</summary>
    public float notices = 5f;

    /// <summary>What he has in his mouth when he has taken something.</summary>
    public SceneObject? booty;

    /// <summary>Where he waits for whoever wants it back, from his first place.</summary>
    public List<Vector3> stops = [];

    /// <summary>Whether he only sits there, as in a talk.</summary>
    public bool stays;

    /// <summary>Whether he runs after what is thrown, and what he can have in his mouth then.</summary>
    public bool fetches;
    public List<SceneObject> finds = [];

    /// <summary>So many metres from where he lives he sits down and looks after whoever goes on.</summary>
    public float territory = 90f;

    [Inject] private IPlayerService _players = null!;
    [Inject] private AudioManager _audio = null!;

    private Footpath _way = null!;
    private int _stop, _aside;
    private string _finds = "";
    private double _followsUntil = double.PositiveInfinity;
    private AnimalFigure? _figure;
    private Vector3 _home, _last;
    private float _speed, _still;
    private float? _turnsTo;
    private readonly List<Dog> _others = [];
    private readonly List<FighterBody> _fighters = [];
    private double _looksAt;
    private bool _makesWay;
    private float _behind, _beside;

    /// <summary>Whether he has got up and come along.</summary>
    public bool Follows { get; private set; }

    public bool IsSitting { get; private set; } = true;

    public override bool MayLeave => _players.PlayerTransform is not { } player || Vector3.Distance(player.Position, Transform.Position) > 45f;

    public override bool IsRelievedByNext => true;

    /// <summary>Whoever chases him has no time for benches and shops.</summary>
    public override bool IsUnderWay => stops.Count > 0 && Step.IsOpen;

    /// <summary>Once it has been said how he is won over, the way leads to the seat.</summary>
    public override Transform? Target => stops.Count > 0 && _aside >= StepsAside ? World.Find<Seated>()?.Transform : null;

    /// <summary>Whether he is after something that was thrown, and whether he is on his way back already.</summary>
    internal bool IsFetching { get; private set; }

    internal bool HasFetched { get; private set; }

    /// <summary>Somebody has called him: he comes, and goes along for a while.</summary>
    internal void Come(float seconds)
    {
        if (_players.PlayerTransform is { } player)
        {
            JoinThem();
            (Follows, _last, _followsUntil) = (true, player.Position, Time.Now + seconds);
            _way.Clear();
            SetOut(player.Position);
        }
    }

    /// <summary>Something was thrown: he runs there, and comes back to his place with whatever he thinks it was.</summary>
    internal void Fetch(Vector3 place, string thing)
    {
        (IsFetching, HasFetched, _finds) = (true, false, thing);
        _way.Clear();
        SetOut(place);
    }

    /// <summary>He has been asked properly, and goes where he was asked to go.</summary>
    internal void Send(Vector3 place)
    {
        (IsFetching, HasFetched) = (true, true);
        _way.Clear();
        SetOut(place);
    }

    /// <summary>Not in that tone.</summary>
    internal void TurnAway(Vector3 speaker)
    {
        _turnsTo = Maths.Yaw(Transform.Position - speaker);
        _audio.PlaySFXAtPosition("Bark", Transform.Position, Transform);
    }

    /// <summary>Here he likes it.</summary>
    internal void Stay()
    {
        (Follows, IsFetching, _followsUntil, _home) = (false, false, double.PositiveInfinity, Transform.Position);
        _way.Clear();
    }

    /// <summary>Whoever speaks to him is barked at, and he gets up and wags his tail.</summary>
    internal bool Answer(Vector3 speaker)
    {
        if (Vector3.Distance(speaker, Transform.Position) > HearsWithinMetres)
        {
            return false;
        }

        _still = 0f;
        _audio.PlaySFXAtPosition("Bark", Transform.Position, Transform);
        return true;
    }

    /// <summary>Very politely.</summary>
    [Callable]
    public void Snatch() => booty?.SetActive(true);

    protected override void OnWake()
    {
        _way = new Footpath(this, TurnsDegrees);
        _home = Transform.Position;
        _figure = Get<AnimalFigure>();
        _figure?.Play(Sits);
        booty?.SetActive(stops.Count > 0);
    }

    private protected override void OnEnded()
    {
        if (stops.Count == 0)
        {
            return;
        }

        // It was never about the money.
        booty?.SetActive(false);
        stops.Clear();
        _way.Clear();
        _home = Transform.Position;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (_players.PlayerTransform is not { } player)
        {
            return;
        }

        float away = Vector3.Distance(player.Position, Transform.Position);
        if (!stays && stops.Count == 0 && !Follows && away < notices && Vector3.Distance(_home, Transform.Position) < territory)
        {
            JoinThem();
            Follows = true;
            _last = player.Position;
            _audio.PlaySFXAtPosition("Bark", Transform.Position, Transform);
        }

        if (Time.Now >= _followsUntil && (_way.IsOver || away < heel + _behind))
        {
            Stay();
        }

        float speed = MakesWay() ? Go(RunSpeed) : stops.Count > 0 ? Flee(player.Position, away) : IsFetching ? RunForIt() : Follows ? Follow(player.Position, away) : 0f;
        _speed = Maths.MoveToward(_speed, speed, 12f * Time.FrameTime);
        _still = speed > 0f ? 0f : _still + Time.FrameTime;
        if (_turnsTo is { } yaw)
        {
            Transform.Yaw = Maths.MoveTowardAngle(Transform.Yaw, yaw, TurnsDegrees * Time.FrameTime);
            _turnsTo = speed > 0f || Transform.Yaw == yaw ? null : yaw;
        }

        Move(away);
    }

    /// <summary>Whoever falls where he sits needs the place for himself.</summary>
    private bool MakesWay()
    {
        _makesWay &= !_way.IsOver;
        if (_makesWay || stays || stops.Count > 0 || _speed > 0.1f || Time.Now < _looksAt)
        {
            return _makesWay;
        }

        _looksAt = Time.Now + LooksEverySeconds;
        _fighters.Clear();
        World.FindAll(_fighters);
        foreach (FighterBody fighter in _fighters)
        {
            if (fighter.IsDown && fighter.Object.GetBelow<ClipPlayer>() is { } body && Maths.Level(Transform.Position - body.SocketOf(Bone.Hips).Transform.Position) is var off && off.Length() < BesideFallen)
            {
                _way.Clear();
                _makesWay = _way.SetOut(Transform.Position + Maths.Normalize(off == Vector3.Zero ? Transform.Forward : off) * (MakesWayMetres - off.Length()));
                break;
            }
        }

        return _makesWay;
    }

    /// <summary>Nobody walks in the one before.</summary>
    private void JoinThem()
    {
        if (Follows)
        {
            return;
        }

        _others.Clear();
        World.FindAll(_others);
        int before = _others.Count(static dog => dog.Follows);
        (_behind, _beside) = (before / InRow * RowMetres, (before % InRow) switch { 1 => BesideMetres, 2 => -BesideMetres, _ => 0f });
    }

    /// <summary>Takes the next steps on the player's trail.</summary>
    /// <returns>How fast he goes.</returns>
    private float Follow(Vector3 player, float away)
    {
        if (Vector3.Distance(player, _last) > StepLength)
        {
            Vector3 aside = Vector3.Cross(Vector3.UnitY, Maths.Normalize(Maths.Level(player - _last))) * _beside;
            _last = player;
            _way.Add(_beside != 0f && Host.Navigation.Nearest(player + aside, BesideMetres, out Vector3 free) ? free : player);
        }

        if (Vector3.Distance(_home, Transform.Position) >= territory)
        {
            Follows = false;
            _way.Clear();
            return 0f;
        }

        if (away < heel + _behind)
        {
            return 0f;
        }

        // Who has fallen behind catches up.
        return Go(Math.Clamp(away / (heel + _behind) * WalkSpeed, WalkSpeed, RunSpeed));
    }

    /// <summary>Waits until somebody nearly has him, or has overtaken him.</summary>
    private float Flee(Vector3 player, float away)
    {
        Vector3 last = _home + stops[^1];
        if (_way.IsOver && _stop < stops.Count && (away < StartlesWithinMetres || Vector3.Distance(player, last) < Vector3.Distance(Transform.Position, last)))
        {
            SetOut(_home + stops[_stop++]);
        }
        else if (_way.IsOver && away < ReachMetres)
        {
            // Round his last stop, to the far side of whoever reaches for him.
            Vector3 middle = last with { Y = Transform.Position.Y }, aside = Maths.Normalize(Maths.Level(middle - player));
            SetOut(middle + Vector3.Transform(aside, Maths.Turn(_aside % 2 == 0 ? 50f : -50f)) * SidestepMetres);
            if (++_aside == StepsAside)
            {
                Say(Step.Moment);
            }
        }

        return Go(FleeingSpeed);
    }

    private float RunForIt()
    {
        if (_way.IsOver && HasFetched)
        {
            IsFetching = false;
            return 0f;
        }

        if (_way.IsOver)
        {
            HasFetched = true;
            finds.ForEach(thing => thing.SetActive(thing.Name == _finds));
            SetOut(_home);
        }

        return Go(RunSpeed);
    }

    private void SetOut(Vector3 goal)
    {
        if (_way.SetOut(goal))
        {
            _audio.PlaySFXAtPosition("Bark", Transform.Position, Transform);
        }
    }

    private float Go(float speed) => _way.Go(speed);

    private void Move(float away)
    {
        if (_figure == null)
        {
            return;
        }

        bool wasSitting = IsSitting;
        IsSitting = _speed <= 0.1f && (_still > SitsAfterSeconds || !Follows);
        if (_speed > 0.1f)
        {
            _figure.Go(_speed);
        }
        else
        {
            _figure.Speed = 1f;
            _figure.Play(!IsSitting ? away < GladWithinMetres ? "beast_wag" : "beast_stand" : !wasSitting || (_figure.Current?.Name == SitsDown && !_figure.IsOver) ? SitsDown : Sits);
        }

        if ((booty is { ActiveSelf: true } ? booty : finds.Find(static thing => thing.ActiveSelf)) is { } held)
        {
            Matrix4x4 mouth = Matrix4x4.CreateTranslation(InMouth) * _figure.BoneInBody(AnimalBone.Jaw);
            Matrix4x4.Decompose(mouth, out _, out Quaternion turn, out Vector3 place);
            (held.Transform.LocalPosition, held.Transform.LocalRotation) = (place, turn * Maths.Turn(0f, 0f, 90f));
        }
    }
}
