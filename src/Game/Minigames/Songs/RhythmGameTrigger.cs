/*
 * Seats the player at the studio's drums for the music game and gets him up again. Act calls
 * BeginSit and then opens the screen; OnFrame watches that screen and calls EndSit once it has
 * closed or has failed to appear in time. BeginSit notes where the player and the drummer stood,
 * and EndSit puts both back, with _isSitting keeping the two in pairs. Place builds stool, camera
 * and trigger for a room.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Cameras;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Town;

namespace Corvane.Game.Minigames.Songs;

/// <summary>
/// Beside the studio's drums: the interact key seats the player at them and opens the music game. When that is gone, he stands
/// where he stood. Whoever usually drums makes room and watches.
/// </summary>
public sealed class RhythmGameTrigger : MinigameTrigger
{
    private const string Drummer = "maya", Drumming = "play_drums", Watching = "stand_watch";

    /// <summary>The game that was asked for ought to be there by then.</summary>
    private const double LongestWait = 3.0;

    private const int Priority = 60;

    /// <summary>From the stool, in its own axes: the drummer is seen beside the carpet.</summary>
    private static readonly Vector3 s_eye = new(-0.3f, 1.75f, 3.2f);
    private static readonly Vector3 s_aside = new(-1.5f, 0f, 0.2f);
    private static readonly Vector2 s_looks = new(150f, 9f);

    public string triggerName = "RHYTHM_PLAY";
    public Transform? sitAnchor;
    public MotionClip? sitClip;
    public SceneObject? seatCamera;

    [Inject] private GameManager _game = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private IPlayerService _players = null!;

    /// <summary>
    /// _drummersPlace counts only while _drummer is set.
    /// </summary>
    private (Vector3 Place, Quaternion Turn) _return, _drummersPlace;
    private SceneObject? _drummer;
    /// <summary>
    /// _hasOpened tells a screen that has closed from one that has not opened yet.
    /// </summary>
    private bool _isSitting, _hasOpened;
    private double _satAt;

    internal override bool IsPastime => true;

    private bool IsGameThere => _screens.IsOpen(Screens.Songs);

    /// <summary>Adds the drums of a room.</summary>
    public static void Place(Scene scene, RoomPlaces.Use use)
    {
        Transform stool = scene.World.Create("Stool", scene: scene).Transform;
        stool.Place(use.seat, Maths.Turn(use.yaw));
        // A child of the stool, so the offsets below turn with it. It starts inactive and has no
        // say in the view until BeginSit wakes it.
        VirtualCamera camera = scene.World.Create("Before the drums", stool, active: false).Add<VirtualCamera>();
        camera.Transform.LocalPosition = s_eye;
        camera.Transform.LocalRotation = Maths.Turn(s_looks.X, s_looks.Y, 0f);
        (camera.FieldOfView, camera.Priority, camera.BlendTime) = (46f, Priority, 0.6f);
        Place<RhythmGameTrigger>(scene, "Drums", use.position, use.yaw, trigger =>
            (trigger.sitAnchor, trigger.sitClip, trigger.seatCamera) = (stool, scene.World.Host.Animation.ClipOf(Drumming), camera.Object));
    }

    /// <summary>Seats the player.</summary>
    public void BeginSit()
    {
        // A second call while seated would store the stool as the place to return to, and the
        // player would never get back to where he stood.
        if (_players.PlayerManager is not { } player || sitAnchor == null || _isSitting)
        {
            Log.Warning($"[RhythmGameTrigger] BeginSit skipped — player={_players.PlayerManager != null}, sitAnchor={sitAnchor != null}, alreadySitting={_isSitting}.");
            return;
        }

        (_isSitting, _hasOpened, _satAt) = (true, false, Time.RealNow);
        // Must be read before the teleport below.
        _return = (player.Transform.Position, player.Transform.Rotation);
        MakeRoom();
        player.Teleport(sitAnchor.Position, sitAnchor.Rotation);
        player.SetExternalAnimationActive(true);
        _players.DisableAllPlayerInput();
        if (sitClip != null)
        {
            player.Animator?.Playback?.Play(sitClip);
        }

        seatCamera?.SetActive(true);
    }

    protected override void OnWake() => objName = triggerName;

    protected override bool Serves(ObjectiveType step) => step == ObjectiveType.WinMusic;

    /// <summary>
    /// Closed while the player already sits and while the scene is being switched.
    /// </summary>
    protected override bool IsOpen() => base.IsOpen() && !_isSitting && !_game.IsSwitching;

    protected override bool Act()
    {
        Leave();
        // Comes before the screen is opened, because it resets _hasOpened and starts the wait.
        BeginSit();
        _screens.Open(Screens.Songs);
        return true;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (_isSitting)
        {
            // Once true it stays so until the next sitting.
            _hasOpened |= IsGameThere;
            // If he sat down at 10.0 and the screen never came, he gets up after 13.0. If it was
            // seen once, he gets up in the first frame without it.
            if (!IsGameThere && (_hasOpened || Time.RealNow - _satAt > LongestWait))
            {
                EndSit();
            }
        }
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        // Gives the input back when the trigger is switched off under a seated player; otherwise
        // EndSit returns at once.
        EndSit();
    }

    private void EndSit()
    {
        if (!_isSitting)
        {
            return;
        }

        _isSitting = false;
        // Camera and drummer may be destroyed before this runs, for instance when OnDisable calls
        // it as the room goes.
        if (seatCamera.IsAlive())
        {
            seatCamera.SetActive(false);
        }

        if (_drummer.IsAlive())
        {
            Put(_drummer, _drummersPlace.Place, _drummersPlace.Turn, Drumming);
        }

        // Forgotten, so that a later sitting without a drummer does not move this one.
        _drummer = null;
        if (_players.PlayerManager is { } player)
        {
            player.SetExternalAnimationActive(false);
            player.Teleport(_return.Place, _return.Turn);
            player.ForceIdleAnimation(0.2f);
        }

        // Stands outside the check above, so the input returns even when there is no player object
        // to put back.
        _players.EnableAllPlayerInput();
    }

    private void MakeRoom()
    {
        // If nobody drums here, _drummer stays null and EndSit has nobody to put back.
        if (World.Find<RoomPeople>()?.Find(Drummer) is { } drummer)
        {
            _drummer = drummer;
            _drummersPlace = (drummer.Transform.Position, drummer.Transform.Rotation);
            Vector3 aside = sitAnchor!.Position + sitAnchor.DirectionToWorld(s_aside);
            // The yaw is that of the way from the new place to the stool, so the drummer faces the
            // player. With an unturned stool at the origin he stands at (-1.5, 0, 0.2) and looks
            // along (1.5, 0, -0.2).
            Put(drummer, aside, Maths.Turn(Maths.Yaw(sitAnchor.Position - aside)), Watching);
        }
    }

    private void Put(SceneObject person, Vector3 place, Quaternion turn, string clip)
    {
        person.Transform.Place(place, turn);
        // Without such a clip the person is still moved, only the motion stays as it was.
        if (Host.Animation.ClipOf(clip) is { } motion)
        {
            person.Get<ClipPlayer>()?.Play(motion, 0f);
        }
    }
}
