using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Interaction;
using Corvane.Game.Kit.Tutorial;
using Corvane.Game.Minigames.Exam;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk;
using Corvane.Game.Town;
using Corvane.Game.UI.Dialogs;
using Corvane.Game.UI.Display;
using Corvane.Game.UI.Goods;
using Corvane.Game.UI.Menus;
using Corvane.Play.Knacks;

namespace Corvane.Play;

/// <summary>
/// Somebody who knows nothing of the town. He runs after the kite, presses E at whatever offers itself, takes the first
/// answer, strikes until nobody stands, and gets up again. He has keys and a mouse like everybody. What he does in the town's
/// games stands in the folder <c>Knacks</c>.
/// </summary>
public sealed partial class Wanderer
{
    /// <summary>So long it takes to see what there is, and to press something.</summary>
    internal const double Reads = 0.45;

    /// <summary>Whoever has time stops so often on his way, and looks about.</summary>
    private const double StopsEverySeconds = 25.0, StopsForSeconds = 3.0;

    /// <summary>So many seconds without anything are worth a note.</summary>
    private const double LongQuietSeconds = 30.0;

    private readonly Random _chance;
    private readonly Reader _reader;
    private readonly HashSet<string> _asked = [];
    private readonly Knack[] _knacks;

    private double _heard = -1.0, _quiet, _stopsAt;
    private bool _isLying;
    private SceneSO? _seen;

    /// <param name="seed">Another one hesitates and errs at other moments.</param>
    public Wanderer(Host host, int seed = 3)
    {
        _chance = new Random(seed);
        Host = host;
        Grip = new Grip(host.Devices);
        _reader = new Reader(host);
        _clearWay = new ClearWay(host);
        _route = new QuestRoute(host, Service<GameManager>(), Service<IPlayerService>(), Service<SceneGraphSO>(), Service<TownScenes>());
        _knacks = [.. typeof(Knack).Assembly.GetTypes().Where(static type => type is { IsAbstract: false } && type.IsSubclassOf(typeof(Knack)))
            .OrderBy(static type => type.Name, StringComparer.Ordinal).Select(type => (Knack)Activator.CreateInstance(type, this)!)];
    }

    /// <summary>How well he fights.</summary>
    public FightingSkill Skill { get; set; } = FightingSkill.Steady;

    /// <summary>Whether he talks to everybody who offers himself, once.</summary>
    public bool IsCurious { get; set; }

    /// <summary>Whether he plays with a gamepad alone.</summary>
    public bool HasPad
    {
        get => Grip.IsPad;
        set => Grip.IsPad = value;
    }

    /// <summary>Whom he goes to see, by id; nobody while he follows the kite.</summary>
    public string? Friend { get; set; }

    /// <summary>Where he goes, on foot or on what he rides; nowhere while he follows the kite.</summary>
    public QuestPlaces.Spot? Place { get; set; }

    /// <summary>Whether he is there, as near as he stays on his motorcycle.</summary>
    public bool IsThere => Place is { } place && Body is { } player && Vector3.Distance(place.Position, player.Transform.Position) < ThereWithinMetres;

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

    internal Host Host { get; }

    internal Random Chance => _chance;

    internal PlayerManager? Body => Service<PlayerRegistry>().PlayerManager;

    internal QuestKite? Kite => Host.World.Find<QuestKite>();

    /// <summary>What the key would do now.</summary>
    internal Interactable? Offered => Service<PlacesInReach>().Offered;

    internal QuestObjective? Step => Service<QuestManager>().GetPriorityActiveQuest()?.GetCurrentObjective(Service<TimeManager>().CurrentTimeOfDay);

    /// <summary>What one of the day's errands wants next; nothing while he follows a story.</summary>
    internal QuestObjective? Errand => Service<QuestManager>().GetPriorityActiveQuest() is { questType: QuestType.Daily } ? Step : null;

    private bool IsReading => Service<DialogueNotices>().Running != null || Screen != null;

    /// <summary>What there is to read.</summary>
    private Component? Screen => Host.World.Find<DialogueScreen>() ?? Host.World.Find<VictoryScreenUI>() ?? Host.World.Find<GameOverUI>()
        ?? Host.World.Find<SchoolExamController>() ?? (Component?)(Host.World.Find<UITutorialController>() is { IsActive: true } lesson ? lesson : null);

    /// <summary>Does with keys and mouse what comes next; called before each frame.</summary>
    public void Steer()
    {
        double now = Host.Time.RealNow;
        Release(now);
        Listen(now);
        IsOnHisWay = false;
        bool isLying = Host.World.Find<GameOverUI>() != null;
        Defeats += isLying && !_isLying ? 1 : 0;
        _isLying = isLying;
        if (Service<GameManager>().IsLoading || Body == null)
        {
            Stand();
        }
        else if (Host.World.Find<PauseUI>() != null)
        {
            Stand();
            Press(Key.Escape, Reads);
        }
        else if (Host.World.Find<BedUI>() != null)
        {
            // The sun decides; whoever waits for the afternoon sleeps until then.
            Stand();
            QuestManager quests = Service<QuestManager>();
            Press(quests.GetTimeRequirementGateText(quests.GetPriorityActiveQuest()) == null ? Key.Escape : _chance.Next(2) == 0 ? Key.Down : Key.Enter, Reads);
        }
        else if (Play(Urgency.AtOnce, now))
        {
            // A clock runs.
        }
        else if (IsReading)
        {
            Read();
        }
        else if (Play(Urgency.Soon, now))
        {
            // He came for this.
        }
        else if (Host.World.Find<ConfirmationUI>() != null)
        {
            // He has read what he would promise, and does.
            Stand();
            Press(Key.Enter, Reads);
        }
        else if (Service<UserInterface>().TopScreen != null)
        {
            // Something that he has only looked at.
            Stand();
            Press(Key.Escape, 1.0);
        }
        else if (!Ride(now) && !Play(Urgency.Usual, now) && !Fight(now) && !Play(Urgency.InPeace, now) && !Ask() && !LookAbout(now))
        {
            Walk(now);
        }
    }

    internal T Service<T>() where T : class => Host.Services.Resolve<T>()!;

    /// <summary>Keeps him busy where he stands: he is neither stuck nor bored.</summary>
    internal void Work(double now)
    {
        Stand();
        _lookedAt = _heard = now;
    }

    /// <summary>Lets each game have its turn that is as urgent as that.</summary>
    private bool Play(Urgency urgency, double now)
    {
        foreach (Knack knack in _knacks)
        {
            if (knack.Urgency == urgency && knack.Play(now))
            {
                return true;
            }
        }

        return false;
    }

    private void Read()
    {
        Stand();
        if (LooksOn?.Invoke() != true && (!HasTime || Screen is not { } screen || _reader.HasRead(screen)))
        {
            Press(Host.World.Find<DialogueScreen>() != null ? Key.E : Key.Enter, Reads);
        }
    }

    private void Listen(double now)
    {
        if (_heard < 0.0)
        {
            Service<Talks>().Said += _ => _heard = Host.Time.RealNow;
            Service<QuestManager>().OnObjectiveUpdated += (_, _) => _heard = Host.Time.RealNow;
            _heard = now;
        }

        _heard = IsReading || Service<GameManager>().IsLoading || Service<ICombatModeService>().IsCombatModeEnabled ? now : _heard;
        double quiet = now - _heard;
        if (quiet < _quiet && _quiet > LongQuietSeconds)
        {
            WasQuiet?.Invoke(_quiet);
        }

        _quiet = quiet;
        LongestQuiet = Math.Max(LongestQuiet, quiet);
    }

    /// <summary>Talks to whoever offers himself, again when he has something in his hands, and takes what lies about.</summary>
    private bool Ask()
    {
        if (!IsCurious || Host.World.Find<InteractableUI>() is not { IsActiveAndEnabled: true, interactText: { } prompt }
            || !(prompt.Text.Contains("comment", StringComparison.Ordinal) || Offered is QuestThing)
            || !_asked.Add(prompt.Text + Service<Hands>().Thing))
        {
            return false;
        }

        Stand();
        Press(Key.E, 0.0);
        return true;
    }

    /// <summary>Stops in a new place, and now and then on the way.</summary>
    private bool LookAbout(double now)
    {
        SceneSO? here = Service<GameManager>().CurrentScene;
        if (!HasTime || (now < _stopsAt && here == _seen))
        {
            return false;
        }

        _stopsAt = here == _seen ? _stopsAt : now;
        _seen = here;
        if (now >= _stopsAt + StopsForSeconds)
        {
            _stopsAt = now + StopsEverySeconds * (0.7 + 0.6 * _chance.NextDouble());
        }

        Stand();
        Grip.MoveMouse(new Vector2((now - _stopsAt) % StopsForSeconds < StopsForSeconds * 0.5 ? 6f : -6f, 0f));
        return true;
    }
}
