/*
 * Keeps a tally, by kind and name, of what was reached in one or more games. Follow binds it to a
 * host and must come before Look and Use. Some counts come from the game's events; for the rest
 * Look compares each frame with what it remembered from the one before. Follow forgets that memory
 * but leaves _counts alone, so Sum and Tell speak for all games followed so far.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Gangs;
using Corvane.Game.Interaction;
using Corvane.Game.Kit.Tutorial;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Daily;

namespace Corvane.Soak.Places;

/// <summary>Counts what somebody got to: a run that never saw the half of the game proves nothing about it.</summary>
internal sealed class Reached
{
    private static readonly string[] s_kinds =
        ["places", "screens", "talks", "fights", "opponents", "visited", "used", "quests begun", "quests done", "steps done", "tutorials", "companions", "tokens spent"];

    /// <summary>
    /// Each kind has its table from the start, so Tell also lists kinds with nothing in them. Count
    /// fails on a kind that isn't in s_kinds.
    /// </summary>
    private readonly Dictionary<string, SortedDictionary<string, int>> _counts = s_kinds.ToDictionary(kind => kind, _ => new SortedDictionary<string, int>(StringComparer.Ordinal));
    /// <summary>
    /// Holds companions by name and opponents by object, so each counts once in a game, however
    /// many frames it is seen.
    /// </summary>
    private readonly HashSet<object> _met = [];

    private Host _host = null!;
    private GameManager _game = null!;
    private UserInterface _interface = null!;
    private EnemyAIManager _enemies = null!;
    private Companions _companions = null!;
    private PlacesInReach _places = null!;
    private string? _place, _screen, _tutorial;
    private int _tokens;

    /// <summary>From now on this game counts.</summary>
    public void Follow(Host host)
    {
        _host = host;
        _game = host.Services.Resolve<GameManager>()!;
        _interface = host.Services.Resolve<UserInterface>()!;
        _enemies = host.Services.Resolve<EnemyAIManager>()!;
        _companions = host.Services.Resolve<Companions>()!;
        _places = host.Services.Resolve<PlacesInReach>()!;
        (_place, _screen, _tutorial, _tokens) = (null, null, null, 0);
        _met.Clear();
        DialogueNotices talks = host.Services.Resolve<DialogueNotices>()!;
        talks.Started += () => Count("talks", talks.Running?.Name ?? "unnamed");
        host.Services.Resolve<CombatModeRegistry>()!.OnCombatEnabled += () => Count("fights", _game.CurrentScene?.sceneName ?? "nowhere");
        QuestManager quests = host.Services.Resolve<QuestManager>()!;
        quests.QuestStarted += quest => Count("quests begun", quest.questId);
        quests.QuestCompleted += quest => Count("quests done", quest.questId);
        quests.OnObjectiveUpdated += (quest, step) =>
        {
            // The event also comes for steps that have only moved on; those aren't counted.
            if (quests.GetQuest(quest)?.GetObjective(step) is { isCompleted: true } done)
            {
                Count("steps done", done.type.ToString());
            }
        };
    }

    /// <summary>After each frame.</summary>
    public void Look()
    {
        // During loading the old place is kept, so loading the same place again doesn't count as a
        // new one.
        Change("places", ref _place, _game.IsLoading ? _place : _game.CurrentScene?.sceneName);
        Change("screens", ref _screen, _interface.TopScreen?.Object.Name);
        UITutorialController? tutorial = _host.World.Find<UITutorialController>();
        Change("tutorials", ref _tutorial, tutorial is { IsActive: true } ? tutorial.CurrentTutorialId : null);
        foreach (string companion in _companions.Names)
        {
            if (_met.Add(companion))
            {
                Count("companions", companion);
            }
        }

        if (_enemies.GetActiveEnemies() is { } enemies)
        {
            // Add is both filter and memory: it returns true only for an object not met before.
            foreach (SceneObject enemy in enemies.Select(enemy => enemy.Object).Where(_met.Add))
            {
                Count("opponents", enemy.Name);
            }
        }

        int tokens = _host.World.Find<DailyQuestManager>()?.DailyTokens ?? 0;
        // Only a fall counts, and once whatever its size: 5 to 2 adds one, 2 to 5 adds nothing.
        if (tokens < _tokens)
        {
            Count("tokens spent", "times");
        }

        _tokens = tokens;
    }

    public void Visit(Interactable place) => Count("visited", place.GetType().Name);

    /// <summary>Before the key goes down: what it is pressed for.</summary>
    public void Use()
    {
        if (_interface.TopScreen == null && _places.Offered is { } offered)
        {
            Count("used", offered.GetType().Name);
        }
    }

    public string Sum() => string.Join(", ", s_kinds.Select(kind => $"{_counts[kind].Values.Sum()} {kind}"));

    public void Tell()
    {
        foreach (string kind in s_kinds)
        {
            Console.WriteLine($"{kind}: {_counts[kind].Count}: {string.Join(", ", _counts[kind].Select(count => $"{count.Key} {count.Value}"))}");
        }
    }

    /// <summary>
    /// Null is remembered but not counted, so a screen that closes and opens again counts twice,
    /// while one that stays open counts once.
    /// </summary>
    private void Change(string kind, ref string? before, string? now)
    {
        if (now != before && now != null)
        {
            Count(kind, now);
        }

        before = now;
    }

    /// <summary>
    /// With talks a, a, b the table holds a 2 and b 1: Sum gives "3 talks", Tell "talks: 2: a 2, b
    /// 1".
    /// </summary>
    private void Count(string kind, string what) => _counts[kind][what] = _counts[kind].GetValueOrDefault(what) + 1;
}
