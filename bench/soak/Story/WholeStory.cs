using System.Globalization;
using Corvane.Engine;
using Corvane.Engine.Graphics;
using Corvane.Engine.Input;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy;
using Corvane.Game.Interaction;
using Corvane.Game.Quests;
using Corvane.Game.UI.Display;
using Corvane.Play;
using Corvane.Play.Meeting;

namespace Corvane.Soak.Story;

/// <summary>
/// The whole story in one go, by somebody who follows it with keys and mouse. Nothing is given to him: a quest that nobody can end,
/// or that leaves him too weak for the next one, shows here.
/// </summary>
internal sealed class WholeStory : IDisposable
{
    /// <summary>In the folder of the saved games: what has happened.</summary>
    public const string MetFile = "met.txt";

    private const int LastQuest = 20;
    private const double LongestQuest = 90.0, LongestStep = 25.0, TellsEvery = 5.0;

    private static readonly StatType[] s_learns = [StatType.Strength, StatType.Vitality, StatType.Defense];

    /// <summary>In the same folder: whom he met, in the form and order of content/order.txt.</summary>
    private const string PeopleFile = "people.txt";

    private readonly HashSet<string> _people = [];
    private readonly List<string> _inOrder = [];
    private readonly List<PersonFigure> _around = [];
    private readonly string _folder;
    private readonly PlayedGame _game;
    private readonly Wanderer _wanderer;
    private Diary _diary = null!;
    private MetParts _met = null!;
    private string _step = "", _quietIn = "";
    private double _questSince, _stepSince, _toldAt, _quiet;
    private int _defeats;

    /// <param name="folder">Where the saved games and the diary go.</param>
    /// <param name="quest">The quest before which the saved game was kept that he goes on with; none for a new game.</param>
    private WholeStory(string folder, string? quest)
    {
        _folder = folder;
        _game = new PlayedGame(isHurried: true, quest == null ? null : Path.Combine(folder, quest));
        _wanderer = new Wanderer(Host) { Skill = FightingSkill.Able };
        Host.Services.Bind(_wanderer);
    }

    private Host Host => _game.Host;

    private QuestManager Quests => Host.Services.Resolve<QuestManager>()!;

    private PlayerStats Stats => _game.Registry.GetPlayer()!.Get<PlayerStats>()!;

    private bool IsQuiet => !_game.Registry.IsLoading && Host.Services.Resolve<DialogueNotices>()!.Running == null && !Host.Services.Resolve<ICombatModeService>()!.IsCombatModeEnabled
        && _game.Registry.GetPlayer() != null;

    public static int Run(string folder, string? quest)
    {
        using var story = new WholeStory(folder, quest);
        return story.Play(quest == null ? 1 : int.Parse(quest.TrimStart('M'), CultureInfo.InvariantCulture)) && story._game.ErrorCount == 0 ? 0 : 1;
    }

    public void Dispose() => _game.Dispose();

    private static string Name(int quest) => $"M{quest:00}";

    private bool Play(int first)
    {
        Begin();
        Console.WriteLine("quest, minutes, minutes in all, level, gold, defeats, longest time without word, blow, find or step");
        for (int quest = first; quest <= LastQuest; quest++)
        {
            bool isOver = Follow(Name(quest));
            Tell(Name(quest));
            File.WriteAllText(Path.Combine(_folder, "diary.txt"), $"{_diary.Pages}\n\nwalking {_diary.WalkingShare:P0} of the free time, longest to\n{_diary.LongestWays}\n");
            _met.Keep();
            File.WriteAllLines(Path.Combine(_folder, PeopleFile), _inOrder);
            if (!isOver)
            {
                return false;
            }

            _game.Keep(Path.Combine(_folder, Name(quest + 1)));
        }

        Console.WriteLine("The story is over, and he stands in the town again.");
        return true;
    }

    /// <summary>The menu offers what is most likely wanted: a new game where nothing is saved, else the one that is there.</summary>
    private void Begin()
    {
        _game.Until(() => _game.Registry is { IsLoading: false, CurrentScene.IsMainMenu: true });
        while (_game.Registry is { IsLoading: false, CurrentScene.IsMainMenu: true })
        {
            Host.Devices.Set(Key.Enter, true);
            _game.Seconds(0.05);
            Host.Devices.Set(Key.Enter, false);
            _game.Seconds(0.5);
        }

        _game.Until(() => _game.Registry is { IsLoading: false, CurrentScene.IsMainMenu: false } && _game.Registry.GetPlayer() != null);
        Directory.CreateDirectory(_folder);
        _diary = new Diary(Host);
        _met = new MetParts(Host, Path.Combine(_folder, MetFile));
    }

    /// <summary>Plays until a quest is over and nobody talks to him any more.</summary>
    private bool Follow(string quest)
    {
        (_questSince, _stepSince, _defeats, _quiet) = (_diary.Minutes, _diary.Minutes, _wanderer.Defeats, 0.0);
        (_wanderer.LongestQuiet, _step) = (0.0, "");
        while (!Quests.IsQuestCompleted(quest) || !IsQuiet)
        {
            _wanderer.Steer();
            _game.Frame();
            _diary.Write();
            _met.Look();
            NotePeople();
            Learn();
            Watch(quest);
            if (_diary.Minutes - _questSince > LongestQuest || _diary.Minutes - _stepSince > LongestStep)
            {
                Console.WriteLine($"He doesn't get on: {Where(quest)}");
                _wanderer.Rest();
                return false;
            }
        }

        _wanderer.Rest();
        return true;
    }

    private void NotePeople()
    {
        _around.Clear();
        Host.World.FindAll(_around);
        _inOrder.AddRange(_around.Where(figure => _people.Add(figure.Person)).Select(static figure => "people/" + figure.Person));
    }

    private void Watch(string quest)
    {
        string step = Quests.GetQuest(quest)?.GetCurrentObjective(Host.Services.Resolve<TimeManager>()!.CurrentTimeOfDay)?.objectiveId ?? "";
        if (step != _step)
        {
            (_step, _stepSince, _toldAt) = (step, _diary.Minutes, _diary.Minutes);
        }

        if (_wanderer.LongestQuiet > _quiet)
        {
            (_quiet, _quietIn) = (_wanderer.LongestQuiet, step);
        }

        if (_diary.Minutes - _toldAt > TellsEvery)
        {
            _toldAt = _diary.Minutes;
            Console.WriteLine($"  still {Where(quest)}");
        }
    }

    /// <summary>What he has learned he spends at once, in turn on what helps in a fight.</summary>
    private void Learn()
    {
        if (IsQuiet && Stats is { AvailableStatPoints: > 0 } stats)
        {
            stats.UpgradeStat(s_learns[stats.AvailableStatPoints % s_learns.Length]);
        }
    }

    private void Tell(string quest) => Console.WriteLine(FormattableString.Invariant(
        $"{quest}  {_diary.Minutes - _questSince,5:0.0} min  {_diary.Minutes,5:0} min  level {Stats.CurrentLevel,2}  {Host.Services.Resolve<MoneyManager>()!.Gold,6} gold  {_wanderer.Defeats - _defeats} lost  {_quiet,3:0} s in {_quietIn}"));

    private string Where(string quest) => FormattableString.Invariant(
        $"in {quest}/{_step} after {_diary.Minutes - _stepSince:0} min: {_game.Registry.CurrentScene?.sceneName} {_game.Registry.GetPlayer()?.Transform.Position:0.0}, {Host.Services.Resolve<TimeManager>()!.CurrentTime:0.0} h, talk '{Host.Services.Resolve<DialogueNotices>()!.Running?.Name}', kite {Host.World.Find<QuestKite>()?.Next:0.0}, offered {Host.Services.Resolve<PlacesInReach>()!.Offered?.objName}, {_wanderer.Defeats - _defeats} defeats");
}
