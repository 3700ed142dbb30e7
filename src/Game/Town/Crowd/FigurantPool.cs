using System.Numerics;
using System.Runtime.InteropServices;
using Corvane.Engine.Graphics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.Save.Settings;

namespace Corvane.Game.Town.Crowd;

/// <summary>
/// The people in the streets around the player, in whatever parts of the town are loaded. They are made once; somebody
/// who goes home comes back elsewhere as somebody else, and never two of a kind are out. All of it happens out of sight.
/// </summary>
public sealed partial class FigurantPool : Component
{
    private const double SecondsBetweenChecks = 0.5;

    /// <summary>How often an arrival looks for a place before it leaves a street as it is.</summary>
    private const int Attempts = 160;

    /// <summary>So few of them in a frame that neither the loading screen nor the street falters.</summary>
    private const int AttemptsInFrame = 5;

    private const int Looks = 8;

    /// <summary>Nobody sits down beside a player who is as near to a bench as this: he may be sitting on it.</summary>
    private const float PlayersBench = 1.2f;

    private const float Closeness = 0.95f, Touch = 0.45f, Abreast = 0.1f, Shoulders = 0.55f, FromPlayer = 0.9f;

    /// <summary>So far behind each other strangers walk who go the same way, and the cosine from which on they do.</summary>
    private const float Apart = 2.6f, InFront = 0.75f;

    /// <summary>Shares of speed: with somebody right before him, and to draw apart from him.</summary>
    private const float Behind = 0.45f, FallingBack = 0.7f;

    /// <summary>Whoever has less than this share of somebody's pace is overtaken by him.</summary>
    private const float Overtaken = 0.65f;

    public AmbientFigurantConfigSO? config;
    public Template? figurantTemplate;

    private readonly List<AmbientNPC> _inactive = [];
    private readonly List<Figurant> _out = [];
    private readonly List<int> _queue = [];

    /// <summary>People who are in the streets for reasons of their own. The others sit and walk around them.</summary>
    private readonly List<AmbientNPC> _residents = [];

    /// <summary>Those who belong to one part of the town.</summary>
    private readonly List<AmbientNPC> _regulars = [];

    [Inject] private NPCSpawnRegistry _paths = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private SettingManager _settings = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private Sight _sight = null!;
    [Inject] private EnemyAIManager _enemies = null!;
    [Inject] private Weather _weather = null!;
    [Inject] private QuestWorldSpawner _questWorld = null!;

    private bool _isScared;
    private WorldStreamController? _stream;
    private bool _isArriving;
    private bool _wasPut;
    private int _attempts;
    private double _nextSpawn;
    private double _nextCheck;

    /// <summary>Somebody who is out, and as whom.</summary>
    private readonly record struct Figurant(AmbientNPC Person, int Variant);

    /// <summary>How many are out, those included who belong to one part of the town.</summary>
    public int Count
    {
        get
        {
            int count = _out.Count;
            for (int i = 0; i < _paths.Managers.Count; i++)
            {
                count += _paths.Managers[i].FollowersOut;
            }

            return count;
        }
    }

    public int RestingCount { get; private set; }

    /// <summary>For one more passer-by. The places of those who belong here are kept for them.</summary>
    public bool HasRoom
    {
        get
        {
            int awaited = 0;
            for (int i = 0; i < _paths.Managers.Count; i++)
            {
                awaited += _paths.Managers[i].FollowersAwaited;
            }

            return config != null && Count + awaited < Most;
        }
    }

    internal bool HasRoomForRegular => config != null && Count < Most;

    private TimeOfDay Period => _time.CurrentTimeOfDay;

    /// <summary>A slow computer draws fewer passers-by, but every shop keeps its keeper.</summary>
    private int Most => Math.Min(MostNow, WalkersAt(Host.Picture.Settings) + KeepersOut);

    /// <summary>Who needn't go out in the rain stays at home.</summary>
    private int MostNow => (int)(config!.MostAt(Period) * (1f - config.shareStayingDry * _weather.Rain));

    /// <summary>How many passers-by a computer can draw that shows the picture like this.</summary>
    public static int WalkersAt(PictureSettings picture) => picture.Graphic switch { <= 0 => 12, 1 => 20, _ => 30 };

    /// <summary>Also whoever is on his way there out of a fight.</summary>
    public bool IsSomebodyAt(Vector3 place, float radius, AmbientNPC? but = null)
    {
        foreach (Figurant figurant in _out)
        {
            if (figurant.Person != but && Vector3.DistanceSquared(figurant.Person.Stand, place) < radius * radius)
            {
                return true;
            }
        }

        foreach (AmbientNPC resident in _residents)
        {
            if (resident != but && Vector3.DistanceSquared(resident.Stand, place) < radius * radius)
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>Takes somebody in who comes and goes by himself: he minds others and fights like the rest of them.</summary>
    internal void Join(AmbientNPC regular)
    {
        regular.Crowd = this;
        _regulars.Add(regular);
        AddResident(regular);
        if (_isScared)
        {
            regular.SetScared();
        }
    }

    internal void Leave(AmbientNPC regular)
    {
        _regulars.Remove(regular);
        RemoveResident(regular);
    }

    public void AddResident(AmbientNPC person) => _residents.Add(person);

    public void RemoveResident(AmbientNPC person) => _residents.Remove(person);

    public AmbientNPC? NearestTo(Vector3 place, float within)
    {
        AmbientNPC? nearest = null;
        float least = within * within;
        foreach (Figurant figurant in _out)
        {
            if (Vector3.DistanceSquared(figurant.Person.Transform.Position, place) is var distance && distance < least)
            {
                (nearest, least) = (figurant.Person, distance);
            }
        }

        return nearest;
    }

    /// <summary>
    /// The largest share of his speed among those with whom he doesn't walk. Before he would tread on somebody's heels he slows down, of
    /// two abreast one falls behind, and then they draw apart: strangers at one pace would look like a group. Whoever is much
    /// slower is overtaken, or half the street would creep behind one old man.
    /// </summary>
    public float PaceAmongStrangers(AmbientNPC person)
    {
        Vector3 place = person.Transform.Position, forward = person.Transform.Forward;
        float share = float.PositiveInfinity;
        foreach (Figurant figurant in _out)
        {
            AmbientNPC other = figurant.Person;
            Vector3 between = other.Transform.Position - place;
            float distance = between.Length();
            if (distance > Apart || other == person || other.IsWith(person) || (other.IsUnderWay && other.FullPace < person.FullPace * Overtaken))
            {
                continue;
            }

            float ahead = Vector3.Dot(between, forward);
            if (distance < Closeness)
            {
                share = ahead > Abreast || (ahead > -Abreast && other.Id < person.Id) ? MathF.Min(share, Behind) : share;
            }
            else if (ahead > distance * InFront && other.IsUnderWay && Vector3.Dot(other.Transform.Forward, forward) > InFront)
            {
                float far = (distance - Closeness) / (Apart - Closeness);
                share = MathF.Min(share, MathF.Max(Behind, other.Pace / person.FullPace * Maths.Lerp(FallingBack, 1f, far)));
            }
        }

        return share;
    }

    /// <summary>Where two have got into each other one stands until the other is past.</summary>
    public bool MustLetPass(AmbientNPC person)
    {
        foreach (Figurant figurant in _out)
        {
            if (figurant.Person.Id < person.Id && figurant.Person.IsUnderWay && Vector3.DistanceSquared(figurant.Person.Transform.Position, person.Transform.Position) < Touch * Touch)
            {
                return true;
            }
        }

        return false;
    }

    /// <summary>Whoever has got into somebody else is pushed out of him again, by so many metres for each that is missing between them.</summary>
    internal Vector3 PushOn(AmbientNPC person)
    {
        Vector3 push = PushOn(person.Transform, Shoulders);

        // Nobody brushes past somebody who only stands there, as if they belonged together.
        return _players.PlayerTransform is { } player ? push + PushOf(player, person.Transform, person.Transform.Position, FromPlayer) : push;
    }

    /// <param name="room">How far apart the two should be.</param>
    public Vector3 PushOn(Transform person, float room)
    {
        Vector3 push = Vector3.Zero, place = person.Position;
        foreach (ref readonly Figurant figurant in CollectionsMarshal.AsSpan(_out))
        {
            push += PushOf(figurant.Person.Transform, person, place, room);
        }

        foreach (AmbientNPC resident in _residents)
        {
            push += PushOf(resident.Transform, person, place, room);
        }

        List<PlacedThing> things = _questWorld.Things;
        for (int i = 0; i < things.Count; i++)
        {
            if (things[i] is { Spawn.person.Length: > 0, Object: { IsActive: true } somebody })
            {
                push += PushOf(somebody.Transform, person, place, room);
            }
        }

        return push;
    }

    private static Vector3 PushOf(Transform other, Transform person, Vector3 place, float room)
    {
        Vector3 away = place - other.Position, level = Maths.Level(away);
        if (other == person || MathF.Abs(away.Y) > SameFloor || level.LengthSquared() > room * room)
        {
            return Vector3.Zero;
        }

        // Of two on one spot each goes to his own side.
        float between = level.Length();
        Vector3 aside = between > Abreast ? level / between : person.Right * (person.Object.Id < other.Object.Id ? 1f : -1f);
        return aside * (room - between);
    }

    /// <summary>The nearest place with room for one more; for who wants no rest, only one where somebody waits for company.</summary>
    public AmbientAnchorBase? FindRest(Vector3 place, float radius, bool wantsRest)
    {
        AmbientAnchorBase? nearest = null;
        float least = radius * radius;
        foreach ((AmbientAnchorBase anchor, Vector3 at) in Anchors)
        {
            float distance = Vector3.DistanceSquared(at, place);
            if (distance < least && !IsPlayerOn(anchor) && anchor is { IsForPassersBy: true, IsGangOwned: false, IsFree: true } && (wantsRest || anchor.IsWaitingForCompany))
            {
                (nearest, least) = (anchor, distance);
            }
        }

        return nearest;
    }

    private bool IsPlayerOn(AmbientAnchorBase anchor) =>
        anchor is SitAnchor && _players.PlayerTransform is { } player && Vector3.DistanceSquared(player.Position, anchor.AnchorPosition) < PlayersBench * PlayersBench;

    /// <summary>Sends everybody home who walks; who rests stays.</summary>
    public void DespawnAll()
    {
        for (int i = _out.Count - 1; i >= 0; i--)
        {
            if (!_out[i].Person.IsPinned)
            {
                SendHome(i);
            }
        }
    }

    public void SetAllScared()
    {
        foreach (Figurant figurant in _out)
        {
            figurant.Person.SetScared();
        }

        foreach (AmbientNPC regular in _regulars)
        {
            regular.SetScared();
        }
    }

    public void ResumeAll()
    {
        foreach (Figurant figurant in _out)
        {
            figurant.Person.Resume();
        }

        foreach (AmbientNPC regular in _regulars)
        {
            regular.Resume();
        }
    }

    protected override void OnWake()
    {
        if (config == null || figurantTemplate == null || config.figurantTemplateVariants.Count == 0)
        {
            Log.Error("[FigurantPool] The streets stay empty: the pool needs its configuration, a template and people.");
            Enabled = false;
            return;
        }

        for (int i = 0; i < config.maxActiveFigurants; i++)
        {
            SceneObject person = World.Copy(figurantTemplate, Transform, active: false);
            person.Name = $"Figurant {i + 1}";
            _inactive.Add(person.Get<AmbientNPC>() ?? person.Add<AmbientNPC>());
        }

        for (int i = 0; i < config.figurantTemplateVariants.Count; i++)
        {
            _queue.Add(i);
        }

        Host.Chance.Shuffle(_queue);
    }

    protected override void OnEnable()
    {
        _game.OnSwitchScene += Arrive;
    }

    protected override void OnDisable()
    {
        _game.OnSwitchScene -= Arrive;

        for (int i = _out.Count - 1; i >= 0; i--)
        {
            SendHome(i);
        }
    }

    protected override void OnStart() => _stream = World.Find<WorldStreamController>();

    protected override void OnFrame()
    {
        bool isScared = _fights.IsCombatModeEnabled;
        if (isScared != _isScared)
        {
            _isScared = isScared;
            if (isScared)
            {
                SetAllScared();
            }
            else
            {
                ResumeAll();
            }
        }

        if (isScared && _players.PlayerTransform is { } fighter)
        {
            KeepOffFight(fighter.Position);
        }
        else if (!isScared)
        {
            KeepOffMarked();
        }

        if (Time.Now >= _nextCheck)
        {
            _nextCheck = Time.Now + SecondsBetweenChecks;
            SendHomeWhoShould();

            // Whoever has just left comes back in another frame at the earliest.
            return;
        }

        if (isScared || _players.PlayerTransform is not { } player)
        {
            return;
        }

        if (_isArriving)
        {
            FillStreets(player.Position);
        }
        else if (Time.Now >= _nextSpawn)
        {
            _nextSpawn = Time.Now + (config!.maxSpawnsPerSecond > 0f ? 1f / config.maxSpawnsPerSecond : 0.5f);
            if (!TryToServe(player.Position))
            {
                TryToFind(player.Position);
            }
        }
    }

    /// <summary>Out of the ring in which all of them fight, and away from the player's opponent: they move about.</summary>
    private void KeepOffFight(Vector3 player)
    {
        Vector3 opponent = _players.PlayerManager?.Combat?.Opponent?.Position ?? player;
        float room = _enemies.RoomOfFight;
        for (int i = _out.Count - 1; i >= 0; i--)
        {
            AmbientNPC person = _out[i].Person;
            Warn(person);
            if (person.HasGone)
            {
                SendHome(i);
            }
        }

        foreach (AmbientNPC regular in _regulars)
        {
            Warn(regular);
        }

        void Warn(AmbientNPC person)
        {
            Vector3 place = person.Transform.Position;
            bool isBehindOpponent = Vector3.DistanceSquared(place, opponent) < Vector3.DistanceSquared(place, player) && Vector3.DistanceSquared(place, player) > room * room;
            person.Beware(isBehindOpponent ? opponent : player, isBehindOpponent ? EnemyAIManager.LeastRoom : room);
        }
    }

    private void Arrive()
    {
        _isArriving = true;
        _wasPut = false;
        _attempts = 0;
    }

    /// <summary>
    /// Who comes into a street finds it as busy as it always is. That happens behind the loading screen, as soon as all of the
    /// street is there, so nobody appears.
    /// </summary>
    private void FillStreets(Vector3 player)
    {
        bool isCovered = _game.IsLoading;
        if (_stream?.IsReadyAround(player) == false)
        {
            return;
        }

        _playerBefore = player;

        for (int i = _attempts == 0 ? _out.Count - 1 : -1; i >= 0; i--)
        {
            SendHome(i);
        }

        if (_attempts == 0 && _settings.AmbientPedestrians)
        {
            FillGames(player);
        }

        for (int i = 0; i < (isCovered || _wasPut ? AttemptsInFrame : Attempts) && _attempts < Attempts && HasRoom; i++, _attempts++)
        {
            _seeksView = _attempts < Attempts / 2 && Count < config!.shareInView * Most;
            TryToFind(player);
        }

        _seeksView = false;
        _isArriving = _attempts < Attempts && HasRoom;
    }
}
