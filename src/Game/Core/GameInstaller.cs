/*
 * Makes the registries and services that the game's parts find through the container, and hands
 * them to one another's constructors. CorvaneGame.Create calls InstallBindings once, before the
 * container is checked and before the first scene is loaded. InstallBindings binds the base and
 * then calls InstallQuests, which builds the quest side and ends by calling InstallFriends. The
 * later steps fetch earlier objects with Resolve, so an object must be bound above the line that
 * resolves it.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Cameras;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Friends;
using Corvane.Game.Friends.Sparring;
using Corvane.Game.Gangs;
using Corvane.Game.Interaction;
using Corvane.Game.Phone;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Trackers;
using Corvane.Game.Quests.Waypoint;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Game.Talk;
using Corvane.Game.Things;
using Corvane.Game.Town;
using Corvane.Game.Town.Crowd;
using Corvane.Game.UI;
using Corvane.Game.UI.Map;

namespace Corvane.Game.Core;

/// <summary>The composition root: every registry and plain service is made here, once, before any scene exists.</summary>
public sealed class GameInstaller(Host host)
{
    public void InstallBindings(Container container)
    {
        // These four stay in variables because each is bound twice below, under its class and
        // under its interface, and some go into constructors as well.
        var audio = new AudioRegistry();
        var characters = new CharacterRegistry();
        var fights = new CombatModeRegistry();
        var players = new PlayerRegistry(host.Log);
        InterfaceStyle.Current = new GameStyle();
        container.Bind(new UserInterface(host));
        // RoomScenes takes the town in its constructor, so the town has to exist first.
        var town = new TownScenes(host);
        host.World.SceneSources.Add(town);
        var rooms = new RoomScenes(host, town);
        host.World.SceneSources.Add(rooms);
        container.Bind(town);
        container.Bind(rooms);
        container.Bind(new SceneGraphSO());
        container.Bind(new TownLamps());
        container.Bind(new TestSwitches());
        container.Bind(new GameRegistry(host.Time));
        container.Bind(new UIRegistry());
        // The three resolved here are bound just above. The exclamation marks quiet only the
        // compiler: moved above those bindings, this line would have nothing to hand on.
        container.Bind(new PlacesInReach(container.Resolve<UIRegistry>()!, container.Resolve<GameRegistry>()!, container.Resolve<UserInterface>()!, players));
        container.Bind(new MiniMapRegistry());
        container.Bind(new SettingsRegistry());
        container.Bind(new MoneyRegistry(host.Log));
        container.Bind(new SaveRegistry());
        container.Bind(new CloudSaves(host));
        container.Bind(new TimeRegistry());
        container.Bind(new DialogueNotices());
        container.Bind(new Talks(host));
        container.Bind(new HandThings(host));
        container.Bind(audio);
        // The same object goes under a second type, so whoever asks for the class and whoever asks
        // for the interface reach one manager. With a second AudioRegistry here, a manager
        // registered with one would leave calls to the other without a sound.
        container.Bind<IAudioService>(audio);
        container.Bind(characters);
        container.Bind<ICharacterService>(characters);
        container.Bind(players);
        container.Bind<IPlayerService>(players);
        container.Bind(fights);
        container.Bind<ICombatModeService>(fights);
        container.Bind(new LastHitCameraRegistry());
        container.Bind(new CameraShakeRegistry());
        container.Bind(new VFXEffectRegistry());
        container.Bind(new HitStopIKRegistry());
        // The spawner and the ally manager below share this one registry, and FightNews and
        // SparringController later resolve the same one; a second would split the enemies they
        // know of.
        var enemies = new EnemyAIRegistry();
        container.Bind(enemies);
        container.Bind(new AIJobSchedulerRegistry());
        container.Bind(new DifficultyRegistry());
        container.Bind(new EnemySpawner(host, players, fights, enemies));
        container.Bind(new AllyAIManager(enemies, fights));
        container.Bind(new NPCSpawnRegistry());
        container.Bind(new Sight(host));
        container.Bind<ICameraService>(new CameraService(host));
        container.Bind(new RelationshipRegistry());
        container.Bind(new PhoneMessageRegistry());
        // Has to come last, because the quest and friend services resolve what is bound above,
        // such as the time, save and interface registries.
        InstallQuests(container);
    }

    /// <summary>In this order everybody hears of a quest: a finished one has paid before the screen tells it.</summary>
    private void InstallQuests(Container container)
    {
        // The trackers, the reward distributor and the action handler below get this one registry,
        // so they hear of the same quests.
        var quests = new QuestRegistry(host.Log);
        TimeRegistry time = container.Resolve<TimeRegistry>()!;
        GameRegistry game = container.Resolve<GameRegistry>()!;
        UIRegistry ui = container.Resolve<UIRegistry>()!;
        SaveRegistry saves = container.Resolve<SaveRegistry>()!;
        container.Bind(quests);
        container.Bind<IQuestService>(quests);
        container.Bind(new KillObjectiveTracker(quests, time));
        container.Bind(new DialogueObjectiveTracker(quests, time));
        container.Bind(new LocationObjectiveTracker(quests, time, game));
        container.Bind(new BrawlObjectiveTracker(quests, time));
        container.Bind(new RelationshipObjectiveTracker(quests, time));
        // Kept in a variable because the inventory needs this very tracker, which therefore has to
        // be made before it.
        var collected = new CollectItemsObjectiveTracker(quests, time);
        container.Bind(collected);
        // The items come as a function, so the assets are looked up when the inventory calls it
        // and not while the services are being put together.
        var inventory = new InventoryManager(saves, container.Resolve<PlayerRegistry>()!, collected, host.Log,
            () => [.. host.Assets.KeysOf<ItemSO>().Select(key => host.Assets.Get<ItemSO>(key)!)]);
        container.Bind(inventory);
        container.Bind<IInventoryService>(inventory);
        // Stands apart from the other trackers' plain pattern because it needs the inventory, and
        // so can't move above it.
        container.Bind(new CostumeObjectiveTracker(quests, time, inventory));
        container.Bind(new SurviveTimeObjectiveTracker(quests, time));
        container.Bind(new FindHiddenObjectTracker(quests, time));
        container.Bind(new GiftObjectiveTracker(quests, time));
        // No scene exists yet, so the BrawlController is looked up in the world only when the
        // tracker asks. Lose is handed over in the same way: it resolves the fight service and
        // opens the game over screen only when a tracker calls it with the lost quest.
        container.Bind(new TimedLocationObjectiveTracker(quests, time, game, () => host.World.Find<BrawlController>(), Lose));
        container.Bind(new EscortObjectiveTracker(quests, time, Lose));
        container.Bind(new ExamObjectiveTracker(quests, time));
        container.Bind(new QuestRewardDistributor(quests, container.Resolve<IPlayerService>()!, container.Resolve<MoneyRegistry>()!, saves, inventory));
        container.Bind(new QuestActionHandler(host, quests, ui, game, container.Resolve<ICombatModeService>()!, saves));
        TownScenes town = container.Resolve<TownScenes>()!;
        // Places, route and waypoint are made here because QuestWorldSpawner takes them below; the
        // route isn't bound, so it is reached only through that spawner.
        var places = new QuestPlaces(town, container.Resolve<RoomScenes>()!);
        var route = new QuestRoute(host, game, container.Resolve<IPlayerService>()!, container.Resolve<SceneGraphSO>()!, town);
        var waypoint = new QuestDirectionIndicatorService(quests, time);
        container.Bind(places);
        container.Bind(waypoint);
        // Takes the notices, fights and saves bound in InstallBindings, and must be made before
        // QuestWorldSpawner, which gets it as its last argument.
        var hands = new Hands(host, saves, quests, container.Resolve<IPlayerService>()!, container.Resolve<ICombatModeService>()!, container.Resolve<DialogueNotices>()!, game);
        container.Bind(hands);
        var people = new QuestWorldSpawner(host, quests, game, time, places, route, waypoint, hands);
        container.Bind(people);
        // Called at the end because the friends' services need the quest spawner and the places
        // made just above.
        InstallFriends(container, people, places);

        // The player still stands, so there is nothing to heal, only a fight to leave.
        void Lose(RuntimeQuest quest) => ui.ShowGameOver(container.Resolve<ICombatModeService>()!.ExitCombat, quest);
    }

    /// <summary>
    /// Gets the quest spawner and the places as arguments, and resolves the rest from what the two
    /// methods before it have bound.
    /// </summary>
    private void InstallFriends(Container container, QuestWorldSpawner questPeople, QuestPlaces places)
    {
        TimeRegistry time = container.Resolve<TimeRegistry>()!;
        GameRegistry game = container.Resolve<GameRegistry>()!;
        SaveRegistry saves = container.Resolve<SaveRegistry>()!;
        IPlayerService player = container.Resolve<IPlayerService>()!;
        ICombatModeService fights = container.Resolve<ICombatModeService>()!;
        Talks talks = container.Resolve<Talks>()!;
        // The order follows the constructors: the gang goes into the companions, the talks of the
        // day and the fight news go into the remarks, and the remarks go into the greetings
        // further down. The bindings after them can stand in another order, as long as nothing
        // resolves them earlier.
        var gang = new GangManager(saves, container.Resolve<ICharacterService>()!);
        var companions = new Companions(host, game, time, saves, gang, player, questPeople);
        var friendTalks = new FriendTalks(talks, saves);
        var days = new TalkDays(saves, time, container.Resolve<PhoneMessageRegistry>()!);
        var said = new SaidToday(time, saves);
        var news = new FightNews(host, saves, container.Resolve<EnemyAIRegistry>()!, fights, player);
        var remarks = new FightRemarks(host, talks, said, time, saves, news, player);
        container.Bind(said);
        container.Bind(companions);
        container.Bind(friendTalks);
        container.Bind(days);
        container.Bind(news);
        container.Bind(remarks);
        container.Bind(gang);
        container.Bind(new SparringServiceImpl(saves, host.Calendar));
        container.Bind(new SparringController(host, container.Resolve<EnemySpawner>()!, fights, player, container.Resolve<LastHitCameraRegistry>()!, container.Resolve<EnemyAIRegistry>()!, container.Resolve<QuestRegistry>()!, saves, game, container.Resolve<RoomScenes>()!, questPeople));
        container.Bind(new Greetings(friendTalks, said, days, time, player, companions, remarks, container.Resolve<VFXEffectRegistry>()!));
        var people = new NPCSpawner(host, time, game, container.Resolve<QuestRegistry>()!, questPeople, companions, places, fights, container.Resolve<DialogueNotices>()!, container.Resolve<Sight>()!);
        // The two spawners need each other. NPCSpawner takes the quest spawner in its constructor,
        // so the way back can only be set afterwards, through this property.
        questPeople.FindFriend = people.FindPlaceOf;
        container.Bind(people);
        // Made last because it takes both spawners and the companions.
        container.Bind(new Whereabouts(host.Texts, container.Resolve<TownScenes>()!, people, questPeople, companions));
    }
}
