/*
 * Drives a started game one frame at a time with random input. Play lets go of the keys tapped
 * before, then presses E for a visit, lets the wanderer steer or presses something by chance, and
 * after that runs the frame and has Reached and Stuck look at the result. Once _next has passed,
 * Seek chooses what he does now and may move _next and _wandersUntil, which decide between
 * steering and chance. The managers must be in the world before this is constructed, because the
 * fields look them up.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Friends;
using Corvane.Game.Interaction;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Daily;
using Corvane.Game.Save;
using Corvane.Game.Talk.Files;
using Corvane.Game.Things;
using Corvane.Game.UI.Display;
using Corvane.Game.UI.Phone;
using Corvane.Play;

namespace Corvane.Soak.Places;

/// <summary>
/// Presses random keys and buttons. Chance alone finds few doors, so every minute or so he is put where something goes
/// on: before a place that can be used, into a talk, a fight or a quest; or he follows the kite for a while.
/// </summary>
internal sealed class RandomPlayer(Host host, Random chance, Reached reached, double frameSeconds)
{
    private const double Between = 30.0, UsesAfter = 1.5, LooksAround = 15.0, PressesForSecond = 5.0;
    private const string ExitButton = "Exit";
    private const int MostOpponents = 6;

    private static readonly Key[] s_held = [Key.W, Key.A, Key.S, Key.D, Key.Q, Key.LeftControl];

    /// <summary>
    /// A key is drawn by its place in the list, so repeats are weights: E stands here 3 times among
    /// 20 and comes up in 15% of the draws.
    /// </summary>
    private static readonly Key[] s_pressed =
    [
        Key.Space, Key.Space, Key.E, Key.E, Key.E, Key.LeftShift, Key.LeftShift, Key.Tab, Key.Tab, Key.Escape, Key.Enter, Key.Enter, Key.M, Key.P, Key.I, Key.F,
        Key.Up, Key.Down, Key.Left, Key.Right,
    ];

    private readonly GameManager _game = host.World.Find<GameManager>()!;
    private readonly UserInterface _interface = host.Services.Resolve<UserInterface>()!;
    private readonly QuestManager _quests = host.Services.Resolve<QuestManager>()!;
    private readonly Game.Talk.Talks _talks = host.Services.Resolve<Game.Talk.Talks>()!;
    /// <summary>
    /// The main menu is left out, so a random journey doesn't end there, and the first entry serves
    /// Play as the way out when he is stuck.
    /// </summary>
    private readonly SceneSO[] _places = [.. host.Assets.KeysOf<SceneSO>().Select(key => host.Assets.Get<SceneSO>(key)!).Where(scene => !scene.IsMainMenu)];
    private readonly string[] _allQuests = [.. host.Assets.KeysOf<QuestSO>().Select(key => host.Assets.Get<QuestSO>(key)!).Where(quest => !quest.comingSoon).Select(quest => quest.questId)];
    private readonly TalkScript[] _allTalks = [.. host.Services.Resolve<Game.Talk.Talks>()!.All.Where(talk => talk.Kind == TalkKind.Scene)];
    private readonly Wanderer _wanderer = new(host);
    private readonly Stuck _stuck = new(host);
    private readonly Queue<string> _presses = new();
    private readonly Queue<Key> _releases = new();
    private readonly List<Control> _controls = [];
    /// <summary>
    /// Times on the host's clock, in seconds. The resting values suit the comparisons: no time is
    /// later than infinity, so no E is due; 0 means that nobody steers; NaN means that he isn't
    /// busy.
    /// </summary>
    private double _next = Between, _wandersUntil, _busySince = double.NaN, _usesAt = double.PositiveInfinity;
    private bool _isFollowed;

    /// <summary>What he did last.</summary>
    public string Lately => string.Join(", ", _presses);

    /// <summary>Nobody can do anything else now: he walks about.</summary>
    private bool IsFree => _game is { IsLoading: false, CurrentScene.IsMainMenu: false } && _game.GetPlayer() != null && _interface.TopScreen == null
        && host.Services.Resolve<DialogueNotices>()!.Running == null;

    /// <summary>One frame; tells what is wrong with the player, once each time.</summary>
    public string? Play()
    {
        if (!_isFollowed)
        {
            // Follow subscribes to the game's events, so it must run once for each host: a second
            // call would count every talk and quest twice.
            _isFollowed = true;
            reached.Follow(host);
        }

        // Taps from the last call go up before this frame, so each is down for one host.Frame.
        // Keys of s_held aren't queued here and stay down until chance or LetGo lifts them.
        while (_releases.TryDequeue(out Key released))
        {
            host.Devices.Set(released, false);
        }

        double now = host.Time.RealNow;
        // A due E goes before steering and chance. Until it is due the random presses go on, so he
        // may have moved away from the place by then.
        if (now > _usesAt)
        {
            _usesAt = double.PositiveInfinity;
            Press(Key.E);
        }
        else if (now < _wandersUntil)
        {
            _wanderer.Steer();
        }
        else if (chance.NextDouble() < PressesForSecond * frameSeconds)
        {
            // The chance grows with the length of the frame: 5/30 or 0.17 at 30 frames a second,
            // 5/60 or 0.08 at 60. Both come to about 5 presses a second.
            Press();
        }

        if (now >= _wandersUntil)
        {
            host.Devices.MoveMouse(new Vector2(chance.Next(-25, 26), chance.Next(-6, 7)));
        }

        if (now > _next)
        {
            // 15 to 45 s from now. It is set before Seek, which may put a time of its own in its
            // place.
            _next = now + Between * (0.5 + chance.NextDouble());
            if (_wandersUntil > 0.0)
            {
                _wanderer.Rest();
                _wandersUntil = 0.0;
            }

            Seek();
        }

        host.Frame(frameSeconds);
        reached.Look();
        if (_stuck.Look(_game.GetPlayer()?.Get<PlayerManager>(), now < _wandersUntil) is not { } trouble)
        {
            return null;
        }

        string kite = host.World.Find<QuestKite>() is { IsFlying: true } flying ? $", {flying.Distance:0.0} m from the kite at {flying.Next:0.0}" : "";
        trouble = $"{trouble}; at {_quests.GetPriorityActiveQuest()?.questId}{kite}; lately: {Lately}";
        // Takes him out of the place where he is stuck, so that the run can go on. The text is
        // built first, because it describes where he was.
        _game.SwitchScene(_places[0], 0, true, false, null);
        return trouble;
    }

    /// <summary>
    /// Without a screen, four draws of ten set a held key, four tap a key and two click. With a
    /// screen open, half the calls go straight to the click, so clicks make up 0.5 + 0.5 * 0.2 =
    /// 60%.
    /// </summary>
    private void Press()
    {
        // Menus are there to be clicked through.
        switch (_interface.TopScreen != null && chance.Next(2) == 0 ? int.MaxValue : chance.Next(10))
        {
            case < 4:
                Key held = s_held[chance.Next(s_held.Length)];
                // Down for 2, 3 and 4, up for 0 and 1: a key is pressed more often than it is let
                // go, so he keeps moving.
                bool isDown = chance.Next(5) > 1;
                host.Devices.Set(held, isDown);
                Note((isDown ? "+" : "-") + held);
                break;
            case < 8:
                Press(s_pressed[chance.Next(s_pressed.Length)]);
                break;
            default:
                var button = (MouseButton)chance.Next(2);
                // A button changes state each time it is drawn, so it stays down over many frames.
                // Only going down chooses a new point.
                bool isClicked = !host.Devices.IsDown(button);
                string at = isClicked ? Point() : "";
                host.Devices.Set(button, isClicked);
                Note($"{(isClicked ? "+" : "-")}{button}{at}");
                break;
        }
    }

    private void Press(Key key)
    {
        if (key == Key.E)
        {
            reached.Use();
        }

        host.Devices.Set(key, true);
        _releases.Enqueue(key);
        Note(key.ToString());
    }

    /// <summary>
    /// Keeps the last 16 entries, oldest first; Lately joins them to tell what led to an error or
    /// to being stuck.
    /// </summary>
    private void Note(string what)
    {
        _presses.Enqueue($"{host.Time.RealNow:0.00} {what}");
        if (_presses.Count > 16)
        {
            _presses.Dequeue();
        }
    }

    /// <summary>In a menu he mostly hits a button, but never the one that ends the game.</summary>
    private string Point()
    {
        // The random point is set first and stands when no control is taken: without a screen, one
        // time in four with one, and when the draw gives nothing or ExitButton.
        host.Devices.Pointer = new Vector2(chance.Next(1920), chance.Next(1080));
        if (_interface.TopScreen is not { } screen || chance.Next(4) == 0)
        {
            return "";
        }

        _controls.Clear();
        screen.Object.GetAllBelow(_controls);
        if (_controls.Count == 0 || _controls[chance.Next(_controls.Count)] is not { } control || control.Name == ExitButton)
        {
            return "";
        }

        host.Devices.Pointer = control.Rectangle.ScreenArea.Center;
        return $" on {control.Name}";
    }

    private void Seek()
    {
        // While he is busy, Seek comes back after a second, and acts only in the main menu or once
        // it has lasted over 15 s. Busy since 100, he gets on soon after 115: the held keys go up
        // and the wanderer steers for 15 s. Then the count begins anew.
        if (!IsFree)
        {
            _next = host.Time.RealNow + 1.0;
            _busySince = double.IsNaN(_busySince) ? host.Time.RealNow : _busySince;
            if (_game is { IsLoading: false, CurrentScene.IsMainMenu: true })
            {
                Note("starts");
                _game.StartGame();
            }
            else if (host.Time.RealNow - _busySince > LooksAround)
            {
                // He has tried everything here, reads to the end and closes what is open.
                Note("gets on");
                _busySince = double.NaN;
                LetGo();
                _wandersUntil = _next = host.Time.RealNow + LooksAround;
            }

            return;
        }

        _busySince = double.NaN;
        LetGo();
        // Of 14 draws, 3 go elsewhere, 4 visit, 3 follow the kite, and talk, fight, quest and
        // gifts get 1 each.
        switch (chance.Next(14))
        {
            case < 3:
                GoElsewhere();
                break;
            case < 7:
                Visit();
                break;
            case < 10:
                Note("follows the kite");
                // 30 to 120 s. Both times are the same, so no new Seek cuts the ride short, and
                // the next one finds the wanderer already at rest.
                _wandersUntil = _next = host.Time.RealNow + Between * (1.0 + 3.0 * chance.NextDouble());
                break;
            case 10:
                string talk = _allTalks[chance.Next(_allTalks.Length)].Id;
                Note("talk " + talk);
                _talks.Start(talk);
                break;
            case 11:
                Fight();
                break;
            case 12:
                TakeQuest();
                break;
            default:
                Receive();
                break;
        }
    }

    /// <summary>
    /// Chance alone may leave a held key down for long, and it would go on acting in whatever he
    /// begins next.
    /// </summary>
    private void LetGo()
    {
        foreach (Key key in s_held)
        {
            host.Devices.Set(key, false);
        }
    }

    private void GoElsewhere()
    {
        // The hour, 0 to 23, and the day, 1 to 7, change even if the place then can't be loaded.
        host.World.Find<TimeManager>()?.SetTimeAndDay(chance.Next(24), 1 + chance.Next(7));
        SceneSO place = _places[chance.Next(_places.Length)];
        if (host.World.CanLoad(place.sceneName))
        {
            Note("goes to " + place.sceneName);
            _game.SwitchScene(place, 0, true, chance.Next(2) == 0, null);
        }
    }

    /// <summary>Steps before something that can be used, each kind as often as the others, and uses it.</summary>
    private void Visit()
    {
        var all = new List<Interactable>();
        host.World.FindAll(all);
        // Drawing the kind first keeps common things from crowding out rare ones: with 40 of one
        // type and 1 of another, each type still gets half of the visits.
        IGrouping<Type, Interactable>[] kinds = [.. all.GroupBy(place => place.GetType())];
        if (kinds.Length == 0 || _game.GetPlayer()?.Get<PlayerManager>() is not { } player)
        {
            return;
        }

        Interactable[] chosen = [.. kinds[chance.Next(kinds.Length)]];
        Interactable found = chosen[chance.Next(chosen.Length)];
        if (host.Navigation.Nearest(found.Transform.Position, 1.5f, out Vector3 ground))
        {
            reached.Visit(found);
            Note($"visits {found.GetType().Name} {found.Name}");
            // Nobody is served in a fight.
            host.Services.Resolve<EnemySpawner>()!.Dismiss();
            host.Services.Resolve<CombatModeRegistry>()!.ExitCombat();
            player.Teleport(ground + Vector3.UnitY * 0.1f, player.Transform.Rotation);
            // Only the time is set here; Play presses E when it has passed, so frames run at the
            // new place before the key goes down.
            _usesAt = host.Time.RealNow + UsesAfter;
        }
    }

    private void Fight()
    {
        EnemySpawner spawner = host.Services.Resolve<EnemySpawner>()!;
        List<EnemyEntry> table = spawner.Database!.entries;
        // One to six names, since Next gives 0 to 5. Each is drawn from the whole table, so the
        // same opponent can come twice.
        string opponents = string.Join(", ", Enumerable.Range(0, 1 + chance.Next(MostOpponents)).Select(_ => table[chance.Next(table.Count)].DisplayName));
        Note("fights " + opponents);
        spawner.Challenge(opponents);
        if (chance.Next(2) == 0)
        {
            _wandersUntil = _next = host.Time.RealNow + Between * 2.0;
        }
    }

    /// <summary>Ends the quest that he follows, or begins any other.</summary>
    private void TakeQuest()
    {
        // If the coin says no, or no quest is active, he goes on to begin one.
        if (chance.Next(2) == 0 && _quests.GetPriorityActiveQuest() is { } quest)
        {
            Note("ends " + quest.questId);
            _quests.CompleteQuestById(quest.questId);
            return;
        }

        string taken = _allQuests[chance.Next(_allQuests.Length)];
        Note("takes " + taken);
        _quests.StartQuest(taken);
        _quests.SetTrackedQuest(taken);
        // Two minutes of steering, the longest fixed time here, as a quest takes several steps.
        _wandersUntil = _next = host.Time.RealNow + Between * 4.0;
    }

    /// <summary>Without money, things, tokens, a phone and friends there is little to do.</summary>
    private void Receive()
    {
        Note("receives");
        host.Services.Resolve<MoneyManager>()!.AddCurrency(CurrencyType.Gold, 500);
        host.World.Find<DailyQuestManager>()!.DailyTokens += 3;
        InventoryManager things = host.Services.Resolve<InventoryManager>()!;
        things.AddItem(things.AllItems[chance.Next(things.AllItems.Count)]);
        host.Services.Resolve<SaveSystemManager>()!.SetGameFlag(PhoneOpener.AwayFlag, false);
        NPCDataSO[] friends = [.. host.Assets.KeysOf<NPCDataSO>().Select(key => host.Assets.Get<NPCDataSO>(key)!)];
        // One draw only: if this friend has no relationShipData, nobody's bond grows this time.
        if (friends[chance.Next(friends.Length)].relationShipData is { } bond)
        {
            host.Services.Resolve<RelationshipSystemManager>()!.IncreaseRelationshipLevel(bond.characterId, 40, false);
        }
    }
}
