using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Engine.Navigation;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Hazards;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Bosses;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Friends;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Kit.Tutorial;
using Corvane.Game.Minigames.Exam;
using Corvane.Game.Minigames.Race;
using Corvane.Game.Minigames.Ring;
using Corvane.Game.Minigames.Songs;
using Corvane.Game.Minigames.Till;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Bell;
using Corvane.Game.Quests.Carrying;
using Corvane.Game.Quests.Climbing;
using Corvane.Game.Quests.Fighting;
using Corvane.Game.Quests.Riding;
using Corvane.Game.Quests.Signs;
using Corvane.Game.Quests.Walking;
using Corvane.Game.Quests.Washing;
using Corvane.Game.Quests.Watching;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk;
using Corvane.Game.Things;
using Corvane.Game.Things.Clothes;
using Corvane.Game.Town;
using Corvane.Game.UI.Dialogs;
using Corvane.Game.UI.Display;
using Corvane.Game.UI.Friends;
using Corvane.Game.UI.Goods;
using Corvane.Game.UI.Menus;
using Corvane.Game.Vehicles;

namespace Corvane.Play;

/// <summary>
/// Somebody who knows nothing of the town. He runs after the kite, presses E at whatever offers itself, takes the first
/// answer, strikes until nobody stands, and gets up again. He has keys and a mouse like everybody.
/// </summary>
public sealed partial class Wanderer(Host host)
{
    private const float DegreesForCount = 0.1f, StuckWithin = 0.5f, GuardsWithin = 3f, LooksFrom = 2.4f, Ahead = 80f, PlaysWithin = 6f, ThereWithin = 9f, ReachesFor = 9f;
    private const double PressSeconds = 0.06, Reads = 0.45, Strikes = 0.3;

    /// <summary>Whoever has time stops so often on his way, and looks about.</summary>
    private const double StopsEvery = 25.0, StopsFor = 3.0;

    /// <summary>So long he looks around where no kite flies, before he understands.</summary>
    private const double Thinks = 12.0;

    /// <summary>So long he goes on striking somebody who has stopped, until he has understood what is called to him.</summary>
    private const double Told = 2.2;

    /// <summary>So long it takes him to remember who has asked for something.</summary>
    private const double Remembers = 1.5;

    private readonly Dictionary<Key, double> _releases = [];
    private readonly List<EnemyAI> _enemies = [];
    private readonly List<Scrubbing> _scrubbings = [];
    private readonly Random _chance = new(3);
    private readonly Reader _reader = new(host);
    private readonly Grip _grip = new(host.Devices);

    /// <summary>So long it takes to look at a ticket and hear what its owner says.</summary>
    private const double Listens = 2.6;

    /// <summary>What is nearer than this is where something goes on: steps between two guests are no way.</summary>
    private const float Distant = 12f;

    /// <summary>How far ahead somebody may be whom he runs after.</summary>
    private const float InSight = 30f;

    /// <summary>So many seconds without anything are worth a note.</summary>
    private const double LongQuiet = 30.0;

    private Vector3 _wasAt;
    private double _looked, _pressed, _struck, _since, _listensUntil;
    private float _shortest = float.PositiveInfinity;
    private Vector3 _goal;

    private int _signs, _whistles, _ceremonies;
    private double _ceremonySince = double.NaN, _coughsSince = double.NaN;
    private double _walledSince = double.NaN, _roundUntil;
    private int _rounds;
    private double _signAt = double.NaN, _answersAfter, _pause = Strikes;
    private bool _isLying, _rode;
    private double _veersUntil;
    private float _veers;
    private double _heard = -1.0, _quiet;
    private readonly HashSet<string> _asked = [];
    private readonly NavigationPath _path = new();
    private readonly QuestRoute _route = new(host, host.Services.Resolve<GameManager>()!, host.Services.Resolve<IPlayerService>()!, host.Services.Resolve<SceneGraphSO>()!, host.Services.Resolve<TownScenes>()!);
    private double _looksBackAt, _stopsAt, _thinksSince = double.NaN;
    private SceneSO? _seen;

    /// <summary>How well he fights.</summary>
    public FightingSkill Skill { get; set; } = FightingSkill.Steady;

    /// <summary>Whether he talks to everybody who offers himself, once.</summary>
    public bool IsCurious { get; set; }

    /// <summary>Whether he plays with a gamepad alone.</summary>
    public bool HasPad
    {
        get => _grip.IsPad;
        set => _grip.IsPad = value;
    }

    /// <summary>Whom he goes to see, by id; nobody while he follows the kite.</summary>
    public string? Friend { get; set; }

    /// <summary>Where he goes, on foot or on what he rides; nowhere while he follows the kite.</summary>
    public QuestPlaces.Spot? Place { get; set; }

    /// <summary>Whether he is there, as near as he stays on his motorcycle.</summary>
    public bool IsThere => Place is { } place && Player is { } player && Vector3.Distance(place.Position, player.Transform.Position) < ThereWithin;

    /// <summary>Whether he reads every line, and looks around in new places.</summary>
    public bool HasTime { get; set; }

    /// <summary>Whether he looks at something in a talk before he goes on.</summary>
    public Func<bool>? LooksOn { get; set; }

    /// <summary>The longest time in which nobody said anything, nothing was fought for and no step was done.</summary>
    public double LongestQuiet { get; set; }

    /// <summary>Whether there is nothing to do but to get to what comes next.</summary>
    public bool IsOnHisWay { get; private set; }

    /// <summary>Hears when something happens again after long, and after how many seconds.</summary>
    public Action<double>? WasQuiet { get; set; }

    /// <summary>How often he was knocked out.</summary>
    public int Defeats { get; private set; }

    /// <summary>The longest time in which the way to the kite got no shorter.</summary>
    public double LongestStandstill { get; private set; }

    private QuestKite? Kite => host.World.Find<QuestKite>();

    private PlayerManager? Player => host.Services.Resolve<PlayerRegistry>()!.PlayerManager;

    /// <summary>Does with keys and mouse what comes next; called before each frame.</summary>
    public void Steer()
    {
        double now = host.Time.RealNow;
        foreach ((Key key, double release) in _releases)
        {
            if (now >= release)
            {
                _grip.Set(key, false);
                _releases.Remove(key);
            }
        }

        _grip.Begin();
        _grip.Set(MouseButton.Left, false);
        Listen(now);
        IsOnHisWay = false;
        bool isLying = host.World.Find<GameOverUI>() != null;
        Defeats += isLying && !_isLying ? 1 : 0;
        _isLying = isLying;
        if (host.Services.Resolve<GameManager>()!.IsLoading || Player == null)
        {
            _grip.Set(Key.W, false);
        }
        else if (host.World.Find<PauseUI>() != null)
        {
            _grip.Set(Key.W, false);
            Press(Key.Escape, Reads);
        }
        else if (host.World.Find<BedUI>() != null)
        {
            // The sun decides; whoever waits for the afternoon sleeps until then.
            _grip.Set(Key.W, false);
            QuestManager quests = host.Services.Resolve<QuestManager>()!;
            Press(quests.GetTimeRequirementGateText(quests.GetPriorityActiveQuest()) == null ? Key.Escape : _chance.Next(2) == 0 ? Key.Down : Key.Enter, Reads);
        }
        else if (Know())
        {
            // A clock runs.
        }
        else if (IsReading)
        {
            _grip.Set(Key.W, false);
            if (Screen is DialogueScreen { IsInGame: true } game)
            {
                PlayAlong(now, game);
            }
            else if (LooksOn?.Invoke() == true)
            {
                // There is a new picture.
            }
            else if (!HasTime || Screen is not { } screen || _reader.HasRead(screen))
            {
                Press(host.World.Find<DialogueScreen>() != null ? Key.E : Key.Enter, Reads);
            }
        }
        else if (host.World.Find<CashierMiniGameUI>() is { Shift: { } shift })
        {
            _grip.Set(Key.W, false);
            Sell(shift);
        }
        else if (Shop() || Befriend() || Write())
        {
            // He came for this.
        }
        else if (host.World.Find<SocialInteractUI>() is { } menu && WantedPresent() is { } present)
        {
            // The first choice is a present; then he looks through what he owns.
            _grip.Set(Key.W, false);
            Press(menu.giftUIPanel is { ActiveSelf: true } && menu.SelectedGift?.itemID != present ? Key.Right : Key.Enter, Reads);
        }
        else if (host.World.Find<RunningRaceManager>() is { IsRaceInProgress: true } race)
        {
            _grip.Set(Key.W, false);
            bool isOver = host.World.Find<RunningRaceUI>() is { resultPanel.Object.IsActive: true };
            if (isOver || race.PlayerRunner is not { } runner || race.Rules is not { stepSeconds: > 0f } rules)
            {
                Press(isOver ? Key.Enter : Key.Space, isOver ? Reads : race.PlayerRunner == null ? 1.0 : 0.17);
            }
            else if (runner.IsReady)
            {
                Press(!rules.takesTurns ? Key.Space : runner.IsRightNext ? Key.D : Key.A, 0.1);
            }
        }
        else if (host.World.Find<BoxersUI>() != null)
        {
            _grip.Set(Key.W, false);
            Press(Key.Enter, Reads);
        }
        else if (host.World.GetScene("Item Shop") != null || host.World.Find<SocialInteractUI>() != null)
        {
            // He wanted to get on, not to look at the shelves or to chat.
            _grip.Set(Key.W, false);
            Press(Key.Escape, Reads);
        }
        else if (host.Services.Resolve<UserInterface>()!.TopScreen != null)
        {
            // Something that he has only looked at.
            _grip.Set(Key.W, false);
            Press(Key.Escape, 1.0);
        }
        else if (now < _listensUntil)
        {
            _grip.Set(Key.W, false);
        }
        else if (!Ride(now) && !Play(now) && !Fight(now) && !Scrub(now) && !LookBack(now) && !Ask() && !LookAbout(now))
        {
            Walk(now);
        }
    }

    /// <summary>Lets go of everything.</summary>
    public void Rest()
    {
        foreach (Key key in _releases.Keys.Append(Key.W).Append(Key.A).Append(Key.D).Append(Key.Q).Append(Key.LeftControl))
        {
            _grip.Set(key, false);
        }

        _releases.Clear();
        _grip.Begin();
    }

    private bool IsReading => host.Services.Resolve<DialogueNotices>()!.Running != null || Screen != null;

    /// <summary>What there is to read.</summary>
    private Component? Screen => host.World.Find<DialogueScreen>() ?? host.World.Find<VictoryScreenUI>() ?? host.World.Find<GameOverUI>()
        ?? host.World.Find<SchoolExamController>() ?? (Component?)(host.World.Find<UITutorialController>() is { IsActive: true } lesson ? lesson : null);

    private void Listen(double now)
    {
        if (_heard < 0.0)
        {
            host.Services.Resolve<Talks>()!.Said += _ => _heard = host.Time.RealNow;
            host.Services.Resolve<QuestManager>()!.OnObjectiveUpdated += (_, _) => _heard = host.Time.RealNow;
            _heard = now;
        }

        bool isBoxing = host.World.Find<BoxingArenaController>() is { IsRoundActive: true };
        _heard = isBoxing || IsReading || host.Services.Resolve<GameManager>()!.IsLoading || host.Services.Resolve<ICombatModeService>()!.IsCombatModeEnabled ? now : _heard;
        double quiet = now - _heard;
        if (quiet < _quiet && _quiet > LongQuiet)
        {
            WasQuiet?.Invoke(_quiet);
        }

        _quiet = quiet;
        LongestQuiet = Math.Max(LongestQuiet, quiet);
    }

    /// <summary>Leads a brush up and down wherever something is left.</summary>
    private bool Scrub(double now)
    {
        const float MetresForCount = 0.0035f, Pace = 1.7f, Stroke = 0.3f;
        _scrubbings.Clear();
        host.World.FindAll(_scrubbings);
        if (_scrubbings.Find(static work => work.IsWorking) is not { } work)
        {
            return false;
        }

        _grip.Set(Key.W, false);
        _looked = _heard = now;
        Vector2 way = work.Next + (work.IsDry || work.Throws ? Vector2.Zero : new Vector2(0f, Stroke * MathF.Sin((float)(now % 1000.0) * 6f))) - work.Place;
        way *= MathF.Min(1f, Pace * host.Time.UnscaledFrameTime / MathF.Max(way.Length(), 0.001f));
        _grip.MoveMouse(way / MetresForCount);
        _grip.Set(MouseButton.Left, work.Throws && work.CanThrow && Vector2.Distance(work.Next, work.Place) < Stroke * 1.5f);
        return true;
    }

    /// <summary>Whoever has time and hears steps behind him in the dark turns round, now and then.</summary>
    private bool LookBack(double now)
    {
        const double Listens = 7.0, Looks = 2.5, TurnsBack = 1.2;
        if (!HasTime || host.World.Find<SilentFollowers>() is not { AreThere: true } followers || now < _looksBackAt)
        {
            return false;
        }

        if (now > _looksBackAt + Looks + TurnsBack)
        {
            _looksBackAt = now + Listens;
            return false;
        }

        _grip.Set(Key.W, false);
        Turn(now > _looksBackAt + Looks && FindWay(out Vector3 next, out _) ? next : followers.Place);
        return true;
    }

    /// <summary>Talks to whoever offers himself, again when he has something in his hands, and takes what lies about.</summary>
    private bool Ask()
    {
        if (!IsCurious || host.World.Find<InteractableUI>() is not { IsActiveAndEnabled: true, interactText: { } prompt }
            || !(prompt.Text.Contains("comment", StringComparison.Ordinal) || host.Services.Resolve<PlacesInReach>()!.Offered is QuestThing)
            || !_asked.Add(prompt.Text + host.Services.Resolve<Hands>()!.Thing))
        {
            return false;
        }

        _grip.Set(Key.W, false);
        Press(Key.E, 0.0);
        return true;
    }

    /// <summary>Stops in a new place, and now and then on the way.</summary>
    private bool LookAbout(double now)
    {
        SceneSO? here = host.Services.Resolve<GameManager>()!.CurrentScene;
        if (!HasTime || (now < _stopsAt && here == _seen))
        {
            return false;
        }

        _stopsAt = here == _seen ? _stopsAt : now;
        _seen = here;
        if (now >= _stopsAt + StopsFor)
        {
            _stopsAt = now + StopsEvery * (0.7 + 0.6 * _chance.NextDouble());
        }

        _grip.Set(Key.W, false);
        _grip.MoveMouse(new Vector2((now - _stopsAt) % StopsFor < StopsFor * 0.5 ? 6f : -6f, 0f));
        return true;
    }

    private void Press(Key key, double pause)
    {
        if (host.Time.RealNow - _pressed > pause)
        {
            _pressed = host.Time.RealNow;
            Hold(key, PressSeconds);
        }
    }

    private void Hold(Key key, double seconds)
    {
        _grip.Set(key, true);
        _releases[key] = host.Time.RealNow + seconds;
    }

    /// <summary>Presses the key of a game within a talk when it is his turn, and sometimes when it isn't.</summary>
    private void PlayAlong(double now, DialogueScreen game)
    {
        if (!game.WantsPress)
        {
            _signAt = double.NaN;
        }
        else if (double.IsNaN(_signAt))
        {
            (_signAt, _answersAfter) = (now, Math.Max(0.12, Skill.Reaction) + 0.15 * _chance.NextDouble());
        }
        else if (now - _signAt > _answersAfter)
        {
            Press(Key.E, 0.2);
        }
    }

    /// <summary>Steers with keys where the kite leads, slows down before corners, and gets off where something is to be done on foot.</summary>
    private bool Ride(double now)
    {
        const float Off = 6f, Straight = 25f, Slow = 6f, GetsOffWithin = 7f;
        MotorcycleManager ride = host.World.Find<MotorcycleManager>()!;
        if (ride is not { IsMounted: true })
        {
            if (_rode)
            {
                _rode = false;
                _grip.Set(Key.A, false);
                _grip.Set(Key.D, false);
            }

            return false;
        }

        _rode = true;
        if (host.World.Find<AtTheWindow>() is { IsAsked: true })
        {
            Press(Key.E, 1.2);
        }

        bool hasWay = FindWay(out Vector3 next, out float distance), stays = IsRide;
        if (!hasWay || (!stays && distance < GetsOffWithin))
        {
            _grip.Set(Key.W, false);
            Press(Key.E, 1.0);
            return true;
        }

        float aside = Maths.DeltaAngle(Player!.Transform.Yaw, Maths.Yaw(Maths.Level(next - Player.Transform.Position)));
        float near = Maths.Level(next - Player.Transform.Position).Length(), allowed = MathF.Abs(aside) > Straight ? Slow : distance < 12f ? Slow + 1f : MathF.Max(Slow, near * 0.9f);
        bool isStuck = now - _looked > 1.5 && Vector3.Distance(_wasAt, Player.Transform.Position) < StuckWithin;
        if (isStuck)
        {
            // Back, and then past whatever it is, on one side or the other.
            Hold(Key.S, 1.1 + _chance.NextDouble());
            (_veersUntil, _veers) = (now + 3.5 + _chance.NextDouble(), _chance.Next(2) == 0 ? 60f : -60f);
        }

        if (now - _looked > 1.5)
        {
            (_wasAt, _looked) = (Player.Transform.Position, now);
        }

        // Going back he turns the other way.
        bool isBack = ride.Speed < 0f;
        aside += now < _veersUntil ? _veers : 0f;
        _grip.Set(Key.A, isBack ? aside > Off : aside < -Off);
        _grip.Set(Key.D, isBack ? aside < -Off : aside > Off);
        _grip.Set(Key.W, !_releases.ContainsKey(Key.S) && ride.Speed < allowed);
        if (ride.Speed > allowed + 3f)
        {
            Hold(Key.S, 0.1);
        }

        return true;
    }

    /// <summary>Hits what flies to him, and rolls when somebody whistles, if he has understood why.</summary>
    private bool Play(double now)
    {
        if (Step is { type: ObjectiveType.EquipCostume } dress && host.Services.Resolve<InventoryManager>()!.Find(dress.targetType) is CostumeSO costume)
        {
            // The mirror has play scripts of its own.
            host.Services.Resolve<SkinManager>()!.Wear(costume);
            return false;
        }

        if (Step is { type: ObjectiveType.WinMusic } && Kite is { IsFlying: true, Distance: < 4f })
        {
            // The drums have play scripts of their own.
            host.Services.Resolve<QuestManager>()!.OnMusicWon();
            return true;
        }

        if (Box(now) || Sit() || PushTrolley() || TurnBulb(now))
        {
            return true;
        }

        if (host.World.Find<Rally>() is { IsPlaying: true } rally)
        {
            _grip.Set(Key.W, false);
            if (rally.IsDue)
            {
                Press(Key.E, 0.2);
            }

            return true;
        }

        if (now % 10.0 < 4.0 && host.World.Find<Unseen>() is { IsStaredAt: true, Target: null } wandering)
        {
            // He has been told that it moves when nobody looks. He looks aside, since the camera stands behind him, and then walks on.
            Vector3 here = Player!.Transform.Position;
            Vector3 off = Maths.Level(here - wandering.Transform.Position);
            if (off.Length() < 4f)
            {
                // Right above it one can't look past it.
                Turn(here + (off == Vector3.Zero ? Vector3.UnitZ : off) * 10f);
                _grip.Set(Key.W, true);
                return true;
            }

            _grip.Set(Key.W, false);
            Turn(now % 10.0 < 2.5 ? here + Vector3.Transform(here - wandering.Transform.Position, Maths.Turn(45f)) : wandering.Transform.Position);
            return true;
        }

        if (host.World.Find<Pile>() is { IsCarried: true } pile)
        {
            // Enough is enough for him; then forward, and against wherever it leans.
            _grip.Set(Key.W, pile.IsOnTheWay || pile.Count >= 4);
            _grip.Set(Key.A, pile.Lean > 0.12f);
            _grip.Set(Key.D, pile.Lean < -0.12f);
            if (pile.Count < 4 && !pile.IsOnTheWay)
            {
                Press(Key.E, 0.5);
            }

            return true;
        }

        if (host.World.Find<Pole>() is { IsClimbing: true } pole)
        {
            _grip.Set(Key.W, true);
            _grip.Set(Key.A, pole.Lean > 0.12f);
            _grip.Set(Key.D, pole.Lean < -0.12f);
            return true;
        }

        if (host.World.Find<LooksDown>() is { IsLooking: true } above)
        {
            _grip.Set(Key.W, false);
            LookAt(above.Face);
            return true;
        }

        if (host.World.Find<Swinging>() is { IsPlaying: true } swinging)
        {
            _grip.Set(Key.W, false);
            if (swinging.IsMiddle)
            {
                Press(Key.E, 0.4);
            }

            return true;
        }

        if (host.World.Find<Ladling>() is { IsPouring: true } ladling)
        {
            _grip.Set(Key.W, false);
            _releases.Remove(Key.E);
            _grip.Set(Key.E, ladling.Level < 0.92f);
            return true;
        }

        if (host.World.Find<Viewpoint>() is { } view && Vector3.Distance(view.Transform.Position, Player!.Transform.Position) < view.within)
        {
            _grip.Set(Key.W, false);
            Turn(Player.Transform.Position + view.Transform.Forward * 10f);
            return true;
        }

        if (host.World.Find<Lookout>() is { IsLooking: true } || host.World.Find<Dimming>() is { IsHolding: true })
        {
            _grip.Set(Key.W, false);
            return true;
        }

        if (host.World.Find<Practice>() is not { IsPlaying: true } game || (!game.IsCalling && Vector3.Distance(game.Transform.Position, Player!.Transform.Position) > PlaysWithin))
        {
            return false;
        }

        _grip.Set(Key.W, false);
        if (game.Signs != _whistles)
        {
            (_whistles, _signAt) = (game.Signs, now);
            _answersAfter = !game.IsFooling && _chance.NextDouble() < Math.Max(0.5, Skill.Knows(++_signs)) ? Skill.Reaction + 0.2 + 0.3 * _chance.NextDouble() : double.PositiveInfinity;
        }
        else if (now - _signAt >= _answersAfter)
        {
            _answersAfter = double.PositiveInfinity;
            Hold(game.answer switch { SignAnswer.Use => Key.E, SignAnswer.Guard => Key.Q, SignAnswer.Jump => Key.Space, _ => Key.LeftShift }, PressSeconds);
        }

        return true;
    }

    private bool Fight(double now)
    {
        EnemyAI? nearest = null;
        _enemies.Clear();
        host.World.FindAll(_enemies);
        foreach (EnemyAI enemy in _enemies)
        {
            if (enemy.CanPerformCombatActions() && enemy.CurrentState != EnemyAI.State.Dead && (nearest == null || Away(enemy) < Away(nearest)))
            {
                nearest = enemy;
            }
        }

        if (nearest == null)
        {
            return false;
        }

        // Whoever stands and strikes isn't stuck.
        _looked = now;
        if (Away(nearest) > LooksFrom)
        {
            // Nearer the camera finds the better side by itself.
            Turn(nearest.Transform.Position);
        }

        if (nearest is BossAI { IsHoldingCeremony: true })
        {
            // Somebody has to tell him first; the next time he remembers, a little late.
            _ceremonySince = double.IsNaN(_ceremonySince) ? now : _ceremonySince;
            if (now - _ceremonySince > (_ceremonies == 0 ? Told : Skill.Reaction * 2.0))
            {
                _grip.Set(Key.W, false);
                return true;
            }
        }
        else if (!double.IsNaN(_ceremonySince))
        {
            (_ceremonySince, _ceremonies) = (double.NaN, _ceremonies + 1);
        }

        if (host.Services.Resolve<PlacesInReach>()!.Offered is { } offered && (offered.Get<DogRing>() != null || offered.Get<ThrowsBack>() != null))
        {
            // The key says that it calls somebody, or throws something back: he can do with both.
            Press(Key.E, 1.0);
        }

        if (LeaveCloud(now) || GoRound(now, nearest))
        {
            return true;
        }

        // Near a wall the camera keeps its own side; straight on might lead away, or over a border.
        _grip.Set(Key.W, Away(nearest) > 1.6f && MathF.Abs(Aside(nearest.Transform.Position)) < Ahead);
        if (nearest is not BossAI && host.World.Find<LessonsUI>()?.Shown is "dodge" or "parry" or "guard")
        {
            Practise(now, nearest);
        }
        else if (nearest is BossAI || Skill != FightingSkill.Steady)
        {
            // Guarding alone beats no leader.
            FightingSkill skill = Skill == FightingSkill.Steady ? FightingSkill.Able : Skill;
            Answer(now, nearest, skill);
            if (now - _struck > _pause && Away(nearest) < 2.6f)
            {
                (_struck, _pause) = (now, skill.StrikesEvery * (1.0 + _chance.NextDouble()));
                _grip.Set(MouseButton.Left, true);
            }
        }
        else if (_enemies.Exists(enemy => enemy.CurrentState == EnemyAI.State.Attacking && Away(enemy) < GuardsWithin))
        {
            Hold(Key.Q, 0.35);
        }
        else if (now - _struck > Strikes && Away(nearest) < 2.6f)
        {
            _struck = now;
            _grip.Set(MouseButton.Left, true);
        }

        return true;

        float Away(EnemyAI enemy) => Vector3.Distance(enemy.Transform.Position, Player!.Transform.Position);
    }

    /// <summary>Whoever has a wall between himself and the other looks for its end, a little farther each time.</summary>
    private bool GoRound(double now, EnemyAI enemy)
    {
        const double Sees = 2.0, Farther = 1.5;
        if (now < _roundUntil)
        {
            return true;
        }

        if (Player!.Get<PlayerCombat>()!.IsTargetReachable(enemy.Transform))
        {
            (_walledSince, _rounds) = (double.NaN, 0);
            return false;
        }

        _walledSince = double.IsNaN(_walledSince) ? now : _walledSince;
        if (now - _walledSince < Sees)
        {
            return false;
        }

        _rounds++;
        (_walledSince, _roundUntil) = (double.NaN, now + Farther * _rounds);
        _grip.Set(Key.W, false);
        Hold(_rounds % 2 == 0 ? Key.A : Key.D, Farther * _rounds);
        return true;
    }

    /// <summary>Nobody stays in something red that makes him cough; whoever fights badly takes longer to see it.</summary>
    private bool LeaveCloud(double now)
    {
        Vector3 here = Player!.Transform.Position;
        PoisonCloud? cloud = host.World.Find<PoisonCloud>();
        if (cloud == null || Maths.Level(here - cloud.Transform.Position) is var away && away.Length() > cloud.radius + 0.3f)
        {
            _coughsSince = double.NaN;
            return false;
        }

        _coughsSince = double.IsNaN(_coughsSince) ? now : _coughsSince;
        if (now - _coughsSince < Skill.Reaction * 2.0)
        {
            return false;
        }

        float side = Aside(here + (away.Length() > 0.1f ? away : Vector3.UnitX));
        _grip.Set(Key.W, MathF.Abs(side) < 60f);
        if (MathF.Abs(side) >= 60f)
        {
            Hold(MathF.Abs(side) > 120f ? Key.S : side > 0f ? Key.D : Key.A, 0.15);
        }

        return true;
    }

    /// <summary>Does what the hint says, as soon and as well as he can: the blow is seen long before it comes.</summary>
    private void Practise(double now, EnemyAI teacher)
    {
        bool isRolling = host.World.Find<LessonsUI>()!.Shown == "dodge", isLate = host.World.Find<LessonsUI>()!.Shown == "parry";
        if (teacher.CurrentState != EnemyAI.State.Attacking || teacher.ChosenAttack is not { } blow)
        {
            _signAt = double.NaN;
        }
        else if (double.IsNaN(_signAt))
        {
            _signAt = now;
            _signs++;
            double error = (_chance.NextDouble() - 0.5) * (Skill == FightingSkill.Clumsy ? 0.9 : 0.3);
            _answersAfter = isLate ? blow.hitEventTime - 0.1 + error : isRolling ? blow.hitEventTime - 0.3 + error : Skill.Reaction;
        }
        else if (now - _signAt >= _answersAfter)
        {
            _answersAfter = double.PositiveInfinity;
            Hold(isRolling ? Key.LeftShift : Key.Q, isRolling || isLate ? PressSeconds : 0.8);
        }
    }

    /// <summary>He sees a blow coming, and after a while he may know what to do about it.</summary>
    private void Answer(double now, EnemyAI nearest, FightingSkill skill)
    {
        float contact = nearest is BossAI boss ? boss.SecondsToContact : 0f;
        bool isThreatened = contact > 0f || _enemies.Exists(enemy => enemy is not BossAI && enemy.CurrentState == EnemyAI.State.Attacking && Vector3.Distance(enemy.Transform.Position, Player!.Transform.Position) < GuardsWithin);
        if (!isThreatened)
        {
            _signAt = double.NaN;
            return;
        }

        if (double.IsNaN(_signAt))
        {
            _signAt = now;
            _signs += contact > 0f ? 1 : 0;
            _answersAfter = _chance.NextDouble() < skill.Knows(_signs) ? skill.Reaction * (0.8 + 0.6 * _chance.NextDouble()) : double.PositiveInfinity;
        }
        else if (now - _signAt >= _answersAfter)
        {
            _answersAfter = double.PositiveInfinity;
            Hold(contact > 0f ? Key.LeftShift : Key.Q, contact > 0f ? PressSeconds : 0.4);
        }

        // Whoever waits for the right moment doesn't strike.
        _struck = _answersAfter < double.PositiveInfinity ? now : _struck;
    }

    /// <summary>Where to walk now, and how far it still is.</summary>
    private bool FindWay(out Vector3 next, out float distance)
    {
        (next, distance) = (default, float.PositiveInfinity);
        if (Place is { } place)
        {
            return _route.TryLead(place, out next) && Lead(next, out next, out distance);
        }

        if (Friend == null && host.World.Find<Marks>() is { IsInHand: true, Target: { } mark })
        {
            return Lead(mark.Position, out next, out distance);
        }

        if (Friend == null)
        {
            (next, distance) = (Kite?.Next ?? default, Kite?.Distance ?? 0f);
            if (Kite is not { IsFlying: true } && Asker() is { } asker)
            {
                _thinksSince = double.IsNaN(_thinksSince) ? host.Time.RealNow : _thinksSince;
                return host.Time.RealNow - _thinksSince > Remembers && Lead(asker.Transform.Position, out next, out distance);
            }

            if (Kite is { IsFlying: true } || host.World.Find<WedgedDoor>() is not { } door)
            {
                _thinksSince = double.NaN;
                return Kite is { IsFlying: true };
            }

            // Everybody has told him what he knows: something heavy, at a door that won't stay open, where somebody needs light.
            _thinksSince = double.IsNaN(_thinksSince) ? host.Time.RealNow : _thinksSince;
            return host.Time.RealNow - _thinksSince > Thinks && Lead(door.Transform.Position, out next, out distance);
        }

        // He knows his way about; somebody has told him where they meet.
        NPCSpawner friends = host.Services.Resolve<NPCSpawner>()!;
        Vector3 from = Player!.Transform.Position;
        if (friends.GetSpawnedNPC(Friend) is { } there)
        {
            next = there.Transform.Position;
        }
        else if (friends.FindPlaceOf(Friend) is not { } spot || !_route.TryLead(spot, out next))
        {
            return false;
        }

        return Lead(next, out next, out distance);
    }

    /// <summary>Whoever carries something to somebody doesn't take something else on the way.</summary>
    private bool WouldSwap() => host.Services.Resolve<Hands>()!.Thing.Length > 0 && host.Services.Resolve<PlacesInReach>()!.Offered is { } offered && offered.objName.StartsWith("TAKE_", StringComparison.Ordinal)
        && (Kite is not { IsFlying: true } kite || Maths.Level(kite.Next - offered.Transform.Position).Length() > 1f);

    /// <summary>Buses to three schools stop side by side.</summary>
    private bool WouldTakeOtherBus() => host.Services.Resolve<PlacesInReach>()!.Offered is Teleport door && Kite is { IsFlying: true, Distance: < 8f } kite && Maths.Level(kite.Next - door.Transform.Position).Length() is > 1.6f and < 5f;

    /// <summary>Nobody takes over a till on his way to the shelf, nor boxes on his way to somebody beside the ring.</summary>
    private bool WouldWork() => host.Services.Resolve<PlacesInReach>()!.Offered switch
    {
        CashierMiniGameTrigger => Step is not { type: ObjectiveType.CompleteJob },
        BoxingRingTrigger => Step is not { type: ObjectiveType.WinBoxing or ObjectiveType.WinBoxingTournament },
        RhythmGameTrigger => Step is not { type: ObjectiveType.WinMusic },
        _ => false,
    };

    /// <summary>Whoever has got off to do something doesn't get on again before he has done it.</summary>
    private bool WouldRide() => host.Services.Resolve<PlacesInReach>()!.Offered is StandingVehicle && !IsRide;

    private bool IsRide => Step is { requiredVehicleKind: not VehicleKind.None } || host.World.Find<LosesParts>() != null || host.World.Find<TakesInPassing>() != null;

    private QuestObjective? Step => host.Services.Resolve<QuestManager>()!.GetPriorityActiveQuest()?.GetCurrentObjective(host.Services.Resolve<TimeManager>()!.CurrentTimeOfDay);

    /// <summary>The thing that the story wants to be given to a friend now.</summary>
    private string? WantedPresent() => Step is { type: ObjectiveType.GiftNPC, targetType.Length: > 0 } step ? step.targetType : null;

    /// <summary>Lays out the change note by note, the largest first, until the story is content with him.</summary>
    private void Sell(CashierShift shift)
    {
        const int Shift = 3;
        int left = shift.Change - shift.Given, note = CashierShift.Notes.ToList().FindLastIndex(one => one <= left);
        if (shift.Served >= Shift)
        {
            Press(Key.Escape, Reads);
        }
        else if (shift.IsServing && HasPad && left == 0 && host.Time.RealNow - _pressed > Reads)
        {
            _pressed = host.Time.RealNow;
            _grip.Set(MouseButton.Left, true);
        }
        else if (shift.IsServing && HasPad && left != 0)
        {
            // A frame is led from note to note.
            int at = host.World.Find<CashierMiniGameUI>()!.noteButtons.FindIndex(one => one == host.Services.Resolve<UserInterface>()!.Focused);
            Press(left < 0 ? Key.R : at == note ? Key.Enter : at < note ? Key.Right : Key.Left, 0.15);
        }
        else if (shift.IsServing && !HasPad)
        {
            Press(left == 0 ? Key.E : left < 0 ? Key.R : Key.One + note, Reads);
        }
    }

    /// <summary>Who has asked for what he holds.</summary>
    private QuestPerson? Asker()
    {
        string thing = host.Services.Resolve<Hands>()!.Thing;
        string? who = thing.Length == 0 ? null : host.Services.Resolve<QuestManager>()!.GetPriorityActiveQuest()?.additionalSpawns.FirstOrDefault(spawn => spawn.wants == thing)?.person;
        var people = new List<QuestPerson>();
        host.World.FindAll(people);
        return who == null ? null : people.Find(person => person.Who == who);
    }

    /// <summary>The next corner on the way to a place of this scene.</summary>
    private bool Lead(Vector3 goal, out Vector3 next, out float distance)
    {
        Vector3 from = Player!.Transform.Position;
        (next, distance) = (goal, Vector3.Distance(from, goal));
        if (host.Navigation.Nearest(from, 4f, out Vector3 start) && host.Navigation.Nearest(next, 4f, out Vector3 end) && host.Navigation.FindPath(start, end, _path))
        {
            distance = _path.Length;
            next = _path.Corners.Skip(1).SkipLast(1).Where(corner => Maths.Level(corner - from).Length() > 1.6f).Append(next).First();
        }

        return true;
    }

    /// <summary>He challenges a gang at its corner only where somebody has asked for it.</summary>
    private bool WouldFight() => host.Services.Resolve<PlacesInReach>()!.Offered is { interactionType: InteractionType.COMBAT } && Step is not { type: ObjectiveType.WinGangFight };

    private void Walk(double now)
    {
        if (!FindWay(out Vector3 next, out float distance))
        {
            _grip.Set(Key.W, false);
            return;
        }

        // He has been told that water spills. Whoever carries it, hides or counts his steps isn't only on his way.
        bool isCareful = host.World.Find<FullBucket>() is { IsCarried: true } || host.Services.Resolve<Hands>()!.IsCarryingFull || host.World.Find<Lookout>() is { IsNear: true } || host.World.Find<Marks>() is { IsPlaying: true };

        // Nor is whoever runs after somebody who won't let him catch up.
        bool isChasing = host.World.Find<RunsAhead>() is { Stop: > 0 } runner && Vector3.Distance(runner.Transform.Position, Player!.Transform.Position) < InSight;
        IsOnHisWay = distance > Distant && !isCareful && !isChasing;
        bool isSeated = Player!.Get<PlayerSittingHandler>() is { IsSitting: true };
        if (host.World.Find<InteractableUI>() is { IsActiveAndEnabled: true, interactText.Text: { } prompt }
            && (isSeated || (distance < (Place is { } goal && _route.IsWalkable(goal.Position) ? 0f : float.PositiveInfinity) && distance < (host.World.Find<Gathering>() != null ? 1.7f : 4f) && host.Services.Resolve<PlacesInReach>()!.Offered is not Seat && !WouldFight() && !WouldSwap() && !WouldTakeOtherBus() && !WouldWork() && !WouldRide() && (Friend == null || !prompt.Contains("hand-pointer", StringComparison.Ordinal)))))
        {
            // A rope is pulled when the bell comes back.
            if (host.Services.Resolve<PlacesInReach>()!.Offered?.Get<BellRope>() is not { Pulls: > 0, IsRight: false })
            {
                Press(Key.E, isSeated ? 1.0 : Reads);
                _listensUntil = HasTime && host.Services.Resolve<PlacesInReach>()!.Offered is AskedSpot ? now + Listens : 0.0;
            }
        }

        if (host.World.Find<LosesLunch>() is { Rolling: { } lost } && Vector3.Distance(lost, Player!.Transform.Position) < ReachesFor)
        {
            next = lost;
        }

        Turn(next);

        _grip.Set(Key.LeftControl, isCareful);
        _grip.Set(Key.W, !_releases.ContainsKey(Key.S));
        if (Vector3.Distance(_goal, next) > 60f || distance < _shortest - 0.5f)
        {
            LongestStandstill = Math.Max(LongestStandstill, _shortest < float.PositiveInfinity ? now - _since : 0.0);
            (_shortest, _since, _goal) = (distance, now, next);
        }

        if (now - _looked > 0.7)
        {
            if (Vector3.Distance(_wasAt, Player!.Transform.Position) < StuckWithin)
            {
                // Something stands in the way: some steps aside or back.
                Hold(_chance.Next(3) switch { 0 => Key.A, 1 => Key.D, _ => Key.S }, 0.25 + _chance.NextDouble());
            }

            (_wasAt, _looked) = (Player!.Transform.Position, now);
        }
    }

    private void Turn(Vector3 to) => _grip.MoveMouse(new Vector2(Math.Clamp(Aside(to), -12f, 12f) / DegreesForCount, 0f));

    /// <summary>The same up and down, from wherever the camera is.</summary>
    private void LookAt(Vector3 place)
    {
        var view = host.Cameras.Main!.View;
        Vector3 way = place - view.Position;
        float aside = Maths.DeltaAngle(Maths.Yaw(Maths.Level(view.Forward)), Maths.Yaw(Maths.Level(way)));
        float down = Steepness(way) - Steepness(view.Forward);
        _grip.MoveMouse(new Vector2(Math.Clamp(aside, -4f, 4f), Math.Clamp(-down, -4f, 4f)) / DegreesForCount);

        static float Steepness(Vector3 way) => MathF.Atan2(-way.Y, Maths.Level(way).Length()) * Maths.RadiansToDegrees;
    }

    /// <summary>By how much he would have to turn to look there.</summary>
    private float Aside(Vector3 to) =>
        Maths.DeltaAngle(Maths.Yaw(Maths.Level(host.Cameras.Main!.View.Forward)), Maths.Yaw(Maths.Level(to - Player!.Transform.Position)));
}
