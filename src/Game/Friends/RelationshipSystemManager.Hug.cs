/*
 * Plays the scene in which the player and an NPC hug, or make the heart gesture if she keeps her
 * distance. PlayGirlfriendHugCutscene checks that it can run and starts the Hug routine, which
 * holds the player, locks interaction, hides the HUD, places both and sets up a camera through
 * Look. The routine then waits frame by frame until time is up or MayGoOn says no. Its finally
 * block undoes all of it and calls ended last.
 */
using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Cameras;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Player;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Friends;

/// <content>What follows a yes. Whatever breaks it off, both are free afterwards, and whoever waits for it hears of its end.</content>
public sealed partial class RelationshipSystemManager
{
    private const string HugHold = "Hug";
    private const float FieldOfView = 34f, LeastRoom = 0.4f;

    /// <summary>What both do; and what they do instead when she doesn't hug.</summary>
    public ClipTransition? playerHugClip;
    public ClipTransition? npcHugClip;
    public ClipTransition? heartClip;
    public float hugNpcDistance = 0.42f;
    public float heartDistance = 1.2f;

    /// <summary>From their middle: aside, up, ahead.</summary>
    public Vector3 hugCamOffset = new(2.5f, 0.1f, 0.2f);
    public float hugLookHeight = 1.3f;
    public int hugCamPriority = 1000;
    public float hugHoldSeconds = 1f;

    [Inject] private GameManager _game = null!;
    [Inject] private ICombatModeService _fights = null!;

    /// <summary>
    /// The running scene, by which a second request is turned away; null once the routine has
    /// cleaned up.
    /// </summary>
    private Routine? _hug;

    public void PlayGirlfriendHugCutscene(SocialNPC? her, Action? ended)
    {
        // Somebody without character data counts as one who hugs, because null doesn't match the
        // pattern either.
        bool hugs = GetCharacterDataSO(her?.npcData?.relationShipData?.characterId ?? "") is not { keepsDistance: true };
        ClipTransition? his = hugs ? playerHugClip : heartClip, hers = hugs ? npcHugClip : heartClip;
        // Whatever is missing, or if a scene is already running, ended is still called, so the
        // caller's flow goes on without the scene.
        if (_hug is { IsRunning: true } || !her.IsAlive() || her.clips == null || his?.Motion == null || hers?.Motion == null || _players.PlayerManager is not { } player)
        {
            ended?.Invoke();
            return;
        }

        _hug = Run(Hug(her, player, his, hers, hugs ? hugNpcDistance : heartDistance, ended));
    }

    private IEnumerator Hug(SocialNPC her, PlayerManager player, ClipTransition his, ClipTransition hers, float distance, Action? ended)
    {
        // Kept before she is moved, so that the finally block can put her back exactly here.
        Vector3 place = her.Body.Position;
        Quaternion rotation = her.Body.Rotation;
        SceneObject? shot = null;
        try
        {
            player.Hold(HugHold);
            player.SetExternalAnimationActive(true);
            _game.PushInteractionLock(HugHold);
            _uiRegistry.ShowPlayerHUD(false);
            // The level direction from the player to her. If both stand on the same spot it is
            // zero, and the way the player looks serves instead.
            Vector3 facing = Maths.Normalize(Maths.Level(place - player.Transform.Position));
            facing = facing == Vector3.Zero ? Maths.Normalize(Maths.Level(player.Transform.Forward)) : facing;
            player.Teleport(player.Transform.Position, Maths.Turn(Maths.Yaw(facing)));
            // She is brought to him, not he to her: with him at the origin facing (0, 0, 1) and a
            // distance of 0.42 she stands at 0.42 on Z, looking back at him. Her own height is
            // kept.
            her.PlayHugClip(hers, (player.Transform.Position + facing * distance) with { Y = place.Y }, Maths.Yaw(-facing));
            shot = Look(player.Transform.Position, her.Body.Position, facing);

            ClipPlayer? clips = player.Get<ClipPlayer>();
            her.clips!.Partner = clips;
            ClipState? own = clips?.Play(his);
            if (clips != null)
            {
                clips.Partner = her.clips;
            }

            // The latest end: a clip of 2 seconds with 1 second of hold gives 3 seconds from now.
            // Without a ClipPlayer on the player own stays null, and time alone decides.
            double end = Time.Now + his.Length + hugHoldSeconds;
            while (Time.Now < end && MayGoOn(her, player) && own is not { IsPlaying: false })
            {
                yield return null;
            }
        }
        finally
        {
            // In an iterator this block runs at the normal end, on an exception and on disposal.
            // Either body may be gone by then, so each is asked for before it is touched.
            if (shot.IsAlive())
            {
                shot.Destroy();
            }

            _game.PopInteractionLock(HugHold);
            _uiRegistry.ShowPlayerHUD(true);
            if (player.IsAlive())
            {
                if (player.Get<ClipPlayer>() is { } clips)
                {
                    clips.Partner = null;
                }

                player.SetExternalAnimationActive(false);
                player.Release(HugHold);
            }

            if (her.IsAlive())
            {
                her.clips!.Partner = null;
                her.Body.Place(place, rotation);
                her.ResumeIdleAnimation();
            }

            // Cleared before the callback, so that ended may ask for another scene without being
            // refused.
            _hug = null;
            ended?.Invoke();
        }
    }

    /// <summary>A fight, a journey or another body has no patience.</summary>
    private bool MayGoOn(SocialNPC her, PlayerManager player) => her.IsActiveAndEnabled && player.IsAlive() && !_game.IsLoading && !_fights.IsCombatModeEnabled;

    /// <summary>From the side that has more room.</summary>
    private SceneObject Look(Vector3 one, Vector3 other, Vector3 facing)
    {
        Vector3 middle = (one + other) * 0.5f + Vector3.UnitY * hugLookHeight, side = Vector3.Cross(Vector3.UnitY, facing);
        float right = RoomTowards(middle, side), left = RoomTowards(middle, -side);
        Vector3 eye = middle + (right >= left ? side : -side) * MathF.Max(right, left) + Vector3.UnitY * hugCamOffset.Y + facing * hugCamOffset.Z;
        // Bystanders between the pair and the camera are asked to make way before the shot is set
        // up.
        World.Find<FigurantPool>()?.MakeRoom([one, other], Maths.Normalize(Maths.Level(eye - middle)));
        SceneObject shot = World.Create("HugCinematicCam", scene: World.Persistent);
        shot.Transform.Place(eye, Maths.Look(middle - eye));
        VirtualCamera camera = shot.Add<VirtualCamera>();
        (camera.Priority, camera.BlendTime, camera.FieldOfView) = (hugCamPriority, 0f, FieldOfView);
        return shot;
    }

    /// <summary>
    /// With an offset of 2.5 the ray reaches 2.9. A wall at 2.0 leaves 1.6, one at 0.5 leaves the
    /// least, 0.4, and no wall gives the full 2.5.
    /// </summary>
    private float RoomTowards(Vector3 from, Vector3 way) =>
        Host.Physics.Ray(from, way, hugCamOffset.X + LeastRoom, Layers.Cover, out Engine.Physics.Hit wall) ? MathF.Max(LeastRoom, wall.Distance - LeastRoom) : hugCamOffset.X;
}
