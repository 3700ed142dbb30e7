/*
 * Fills the container with the game's services and has it make them, while CorvaneGame.Create is
 * still building the host. InstallBindings hands over objects the host already owns, names the
 * types to be made, lets AddQuests and AddFriends name theirs, and only then calls MakeAll.
 * Afterwards it takes two of the made services out again and registers them as sources of scenes.
 * Place in the chains carries meaning: the two helpers rely on it for who hears of an event first,
 * so a new service belongs where its turn should come, not simply at the end.
 */
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Cameras;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Combat.Styles;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy;
using Corvane.Game.Economy.Advertising;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Friends;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Friends.Sparring;
using Corvane.Game.Gangs;
using Corvane.Game.Gangs.Boards;
using Corvane.Game.Gangs.Brawls;
using Corvane.Game.Gangs.Territories;
using Corvane.Game.Interaction;
using Corvane.Game.Kiosk;
using Corvane.Game.Kit;
using Corvane.Game.Minigames;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Quests.Trackers;
using Corvane.Game.Quests.Waypoint;
using Corvane.Game.Quests.World;
using Corvane.Game.Save;
using Corvane.Game.Save.Settings;
using Corvane.Game.Social;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Voices;
using Corvane.Game.Things;
using Corvane.Game.Things.Clothes;
using Corvane.Game.Town;
using Corvane.Game.Town.Crowd;
using Corvane.Game.UI.Map;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Start;

/// <summary>The composition root: names every plain service and every manager of the first scene. <see cref="Container"/> makes them, once, before any scene exists.</summary>
public sealed class GameInstaller(Host host)
{
    /// <summary>
    /// Runs once for a host: CorvaneGame.Create passes host.Services here and calls Check on the
    /// same container right after. The physics and navigation masks are already set by then, and no
    /// scene has been asked for yet. Being made here is not the same as being initialised:
    /// GameInitializer calls Initialize on several of these manager types later, from its OnStart.
    /// </summary>
    public void InstallBindings(Container container)
    {
        // Current is static, so it is shared rather than held by this host. It is set ahead of
        // MakeAll, so that a service which reads it while being made finds the game's style.
        InterfaceStyle.Current = new GameStyle();
        // Bind takes an object that exists, here the host's own log, time, calendar and texts, so
        // services share these with the host; Add takes only a type and leaves the making to
        // MakeAll.
        container.Bind(host.Log).Bind(host.Time).Bind(host.Calendar).Bind(host.Texts)
            .Add<UserInterface>()
            .Add<TownScenes>()
            .Add<RoomScenes>()
            .Add<SceneGraphSO>()
            .Add<TownLamps>()
            .Add<TestSwitches>()
            .Add<GameManager>()
            .Add<Screens>()
            .Add<UIRegistry>()
            .Add<PlacesInReach>()
            .Add<MiniMapManager>()
            .Add<SettingManager>()
            .Add<MoneyManager>()
            .Add<AdsManager>()
            .Add<StyleMasteryService>()
            .Add<SaveSystemManager>()
            .Add<CloudSaves>()
            .Add<TimeManager>()
            .Add<Purses>()
            .Add<Weather>()
            .Add<DialogueNotices>()
            .Add<Talks>()
            .Add<HandThings>()
            .Add<AudioManager>()
            .Add<CharacterManager>()
            .Add<PlayerRegistry>()
            .Add<HeadsInView>()
            .Add<CombatModeRegistry>()
            .Add<LastHitCameraEffect>()
            .Add<CameraShakeDriver>()
            .Add<VFXEffectPooler>()
            .Add<LandedThrows>()
            .Add<HitStopIKRegistry>()
            .Add<EnemyAIManager>()
            .Add<GameDifficultyManager>()
            .Add<EnemySpawner>()
            .Add<AllyAIManager>()
            .Add<PlacesBeside>()
            .Add<NPCSpawnRegistry>()
            .Add<Sight>()
            .Add<Spectacle>()
            .Add<Speech>()
            .Add<Company>()
            .Add<CameraService>()
            .Add<PartingView>()
            .Add<SleepingView>()
            .Add<RelationshipSystemManager>()
            .Add<PhoneMessageService>()
            .Add<MotorcycleManager>()
            .Add<MinigameHold>()
            .Add<BrawlManager>();
        // The quest services follow the general ones and come before the friends. Within them
        // QuestManager leads, and QuestRewardDistributor stands ahead of QuestActionHandler;
        // moving either changes who reacts first when a quest ends.
        AddQuests(container);
        // TimeManager is already named in the chain above. Among the friends LeaderboardRewards
        // stands well ahead of StreetFight, which is the order the helper's summary asks for when
        // a week turns.
        AddFriends(container);
        // Every Add has to come before this call, and every Resolve in this method after it.
        container.MakeAll();
        // The two sources must be in place before CorvaneGame.Prepare or Start asks the world for
        // the first scene. TownScenes is added ahead of RoomScenes, so keep that order if both
        // could answer for one scene. Both types are named in the chain above, which is what the
        // null-forgiving marks rest on.
        host.World.SceneSources.Add(container.Resolve<TownScenes>()!);
        host.World.SceneSources.Add(container.Resolve<RoomScenes>()!);
    }

    /// <summary>In this order everybody hears of a quest: a finished one has paid before the screen tells it.</summary>
    private static void AddQuests(Container container) => container
        .Add<QuestManager>()
        .Add<KillObjectiveTracker>()
        .Add<DialogueObjectiveTracker>()
        .Add<LocationObjectiveTracker>()
        .Add<BrawlObjectiveTracker>()
        .Add<RelationshipObjectiveTracker>()
        .Add<CollectItemsObjectiveTracker>()
        .Add<SkinManager>()
        .Add<InventoryManager>()
        .Add<DailyLoginRewardManager>()
        .Add<RedeemCodeManager>()
        .Add<GachaDraw>()
        .Add<IAPManager>()
        .Add<CostumeObjectiveTracker>()
        .Add<SurviveTimeObjectiveTracker>()
        .Add<FindHiddenObjectTracker>()
        .Add<GiftObjectiveTracker>()
        .Add<LostQuests>()
        .Add<TimedLocationObjectiveTracker>()
        .Add<EscortObjectiveTracker>()
        .Add<ExamObjectiveTracker>()
        .Add<QuietMoment>()
        .Add<QuestRewardDistributor>()
        .Add<QuestActionHandler>()
        .Add<QuestPlaces>()
        .Add<QuestRoute>()
        .Add<QuestDirectionIndicatorService>()
        .Add<Hands>()
        .Add<QuestWorldSpawner>()
        .Add<FreeSpots>()
        .Add<Elbowroom>()
        .Add<NextToFight>();

    /// <summary>In this order everybody hears of another hour: a week that is over is paid before the next one's fights.</summary>
    private static void AddFriends(Container container) => container
        .Add<GangPointsServiceImpl>()
        .Add<GangLeaderboardServiceImpl>()
        .Add<LeaderboardServiceImpl>()
        .Add<FactionServiceImpl>()
        .Add<GangHangoutManager>()
        .Add<LeaderboardRewards>()
        .Add<WeeklyLeaderboardServiceImpl>()
        .Add<LivingLeaderboardService>()
        .Add<RankNews>()
        .Add<GangManager>()
        .Add<Companions>()
        .Add<FriendTalks>()
        .Add<TalkDays>()
        .Add<SaidLately>()
        .Add<Meetings>()
        .Add<Wishes>()
        .Add<StreetNews>()
        .Add<GameCalls>()
        .Add<FightNews>()
        .Add<StreetFight>()
        .Add<FightRemarks>()
        .Add<SparringServiceImpl>()
        .Add<Rivals>()
        .Add<SparringController>()
        .Add<Greetings>()
        .Add<NPCSpawner>()
        .Add<Whereabouts>();
}
