using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Navigation;
using Corvane.Engine.Physics;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Core.Audio;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Quests;

namespace Corvane.Game.Town;

/// <summary>A door: whoever stands in it is told where it leads, and the interact key goes there.</summary>
public sealed class Teleport : Interactable, IMarkedPlace
{
    private const string MarkerTemplate = "places/door-marker", BoardTemplate = "places/closed-board";

    /// <summary>What isn't open at either end of it.</summary>
    private const float Frame = 0.3f;

    /// <summary>How far past the wall's own direction somebody may look who still means the door.</summary>
    private const float AlmostAlong = -0.1f, OnMat = 1.3f;

    [MustBeSet] public SceneSO? targetScene;
    public int targetSpawnIndex;

    /// <summary>The part of the town in which the arrival point lies, where that is not the target's own scene.</summary>
    public string physicalDestinationSceneName = "";

    /// <summary>Shown while the door is open to the player.</summary>
    public SceneObject? marker;

    /// <summary>Tells where it will lead one day, and stays shut.</summary>
    public bool comingSoon;

    /// <summary>Shut until this quest is done; a quest with a step behind the door gets the player in before.</summary>
    public string questToUnlock = "";

    /// <summary>Whether a board says that it is shut. At a bus stop there is nothing to hang one on.</summary>
    public bool hasBoard = true;

    /// <summary>Whether it is there only for those who look its way. Whoever has just come in has it at his back.</summary>
    public bool needsLook;

    /// <summary>Outside these hours it is shut.</summary>
    public OpeningHours hours;

    [Inject] private GameManager _game = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private TestSwitches _switches = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private EnemyAIManager _enemies = null!;

    /// <summary>Whoever stops beside a house gets off there first.</summary>
    protected override bool ServesRiders => IsNextOnWay;

    internal override bool WantsLook => true;

    /// <summary>A bus leaves the game behind, a door only its room.</summary>
    internal override bool IsErrand => !hasBoard;

    internal override Vector3 MeantAt => NearestAlong(Transform.Position, MathF.Max(0f, ((_ground ??= Get<BoxCollider>())?.Size.X ?? 0f) * 0.5f - Frame));

    internal override float SignHeight => marker.IsAlive() ? marker.Transform.Position.Y - Transform.Position.Y : 0f;

    private BoxCollider? _ground;
    private bool _isShut, _takesAlong;
    private SceneObject? _board;

    public SceneSO? TargetScene => targetScene;

    /// <summary>Whether the interact key would open this door now.</summary>
    public bool IsInteractionAvailable => IsPlayerInRange && IsOpen();

    private bool IsShut => IsLocked || !hours.IsOpenAt(_time.CurrentTime);

    private bool IsLocked => questToUnlock.Length > 0 && !_switches.AreDoorsOpen && !_quests.IsQuestCompleted(questToUnlock) && !_quests.LeadsInto(targetScene!.sceneName);

    /// <summary>Adds a door to a scene: a volume around its middle, through which one leaves looking that way.</summary>
    /// <param name="before">How far the volume reaches farther out that way than back.</param>
    public static Teleport Place(Scene scene, string name, Vector3 middle, float yaw, Vector3 size, SceneSO target, string arrival, float before = 0f)
    {
        SceneObject volume = scene.World.Create(name, scene: scene);
        volume.Layer = Layers.Trigger;
        volume.Transform.Place(middle, Maths.Turn(yaw));
        BoxCollider box = volume.Add<BoxCollider>();
        box.IsVolume = true;
        box.VisitorMask = 1 << Layers.Player;
        (box.Size, box.Center) = (size, Vector3.UnitZ * before);
        Teleport door = volume.Add<Teleport>();
        door.interactionType = InteractionType.TELEPORT;
        door.objName = target.sceneName;
        door.targetScene = target;
        door.targetSpawnIndex = Enum.TryParse(arrival, out SpawnPosition position) ? Math.Max(0, Array.IndexOf(target.spawnPos, position)) : 0;
        return door;
    }

    /// <summary>Hangs the sign over the door, so many metres above the middle of its volume and before it.</summary>
    public void AddMarker(float above, float before = 0f)
    {
        if (Host.Assets.Get<Template>(MarkerTemplate) is { } template)
        {
            marker = World.Copy(template, Transform, Transform.Position + Vector3.UnitY * above + Transform.Forward * before, Transform.Rotation, true);
        }
    }

    /// <summary>Nobody who still strikes at whoever has just fallen walks out on him.</summary>
    protected override bool IsOpen() => targetScene != null && !comingSoon && !IsShut && (!needsLook || IsLookedAt) && !_enemies.HasJustEnded && base.IsOpen();

    /// <summary>The way on is meant wherever his feet point, as long as he sees it; but not by whoever has just come in and stands on the mat, with his back to it.</summary>
    private bool IsLookedAt => Player is not { } player || Vector3.Dot(PlayerLook, Transform.Forward) > AlmostAlong
        || (IsNextOnWay && IsInView && Maths.Level(MeantAt - player.Transform.Position).Length() > OnMat);

    /// <summary>Goes there with the player as soon as nobody talks any more, wherever he stands.</summary>
    internal void TakeAlong() => _takesAlong = true;

    protected override bool Act()
    {
        Leave();
        _game.SwitchScene(targetScene!, targetSpawnIndex, false, true, physicalDestinationSceneName, isWalk: true);
        return true;
    }

    protected override void OnStart() => ShowWhetherOpen();

    protected override void OnFrame()
    {
        base.OnFrame();
        if (_takesAlong && _notices.Running == null && !_game.IsLoading)
        {
            _takesAlong = false;
            Act();
        }

        // From its far side a gate is no door: one is already where it leads.
        bool isShut = IsShut, isSeen = !isShut && _game.CurrentScene != targetScene;
        if (marker.IsAlive() && marker.ActiveSelf != isSeen)
        {
            marker.SetActive(isSeen);
        }

        if (isShut != _isShut)
        {
            ShowWhetherOpen();
        }
    }

    private void ShowWhetherOpen()
    {
        _isShut = IsShut;
        if (_isShut && hasBoard && _board == null && Host.Assets.Get<Template>(BoardTemplate) is { } template)
        {
            _board = World.Copy(template, Transform, Transform.Position, Transform.Rotation, true);
        }

        _board?.SetActive(_isShut);
    }
}
