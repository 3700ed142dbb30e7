/*
 * Lets talks and scene events move, seat, stand up or teleport the player, switch cameras, and
 * trigger a fade, a sound or the exam screen. The player is looked up anew on each call and may be
 * absent, so calls that report this go through PlayerFor, and those that also need a target go
 * through With. With runs the completion callback at once when either is missing, so a caller
 * waiting for it still goes on. The two calls that end in a talk pass StartDialogueGuarded as the
 * callback of the movement, or run it directly when no movement is possible.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Sound;
using Corvane.Game.Core;
using Corvane.Game.Player;

namespace Corvane.Game.Talk;

/// <content>What talks and scene events call.</content>
public sealed partial class DialogueTrigger
{
    /// <summary>
    /// Without a player the pattern doesn't match, so the answer is false.
    /// </summary>
    public bool IsPlayerMoving => _players.PlayerManager is { IsMovingToPosition: true };

    public bool IsPlayerSitting => _players.PlayerManager is { IsSitting: true };

    [Callable]
    public void ActivateCamera(int index)
    {
        // Everything goes off first, so an index outside the list leaves no camera of it on. With
        // three cameras, 2 switches on the last, while 3 or -1 only switches off.
        DeactivateCameras();
        if (index >= 0 && index < cameraObj.Count)
        {
            cameraObj[index]?.SetActive(true);
        }
    }

    [Callable]
    public void DeactivateCameras()
    {
        foreach (SceneObject? camera in cameraObj)
        {
            // Entries that are null or no longer alive are skipped, so the loop still reaches the
            // rest.
            if (camera.IsAlive())
            {
                camera.SetActive(false);
            }
        }
    }

    [Callable]
    public void MoveTo(ClipPlayer character, Transform target, float duration)
    {
        // Position and rotation are read once here, so a target that moves afterwards isn't
        // followed.
        character.Transform.MoveTo(target.Position, duration);
        character.Transform.TurnTo(target.Rotation, duration);
    }

    [Callable]
    public void Fade(string text, float time, Color color, Color textColor) => _uiRegistry.TriggerFadeUI(text, time, color, textColor, null);

    [Callable]
    public void PlaySFX(SoundClip clip) => _audio.PlaySFX(clip, 1f);

    [Callable]
    public void StartExam() => _screens.Open(Screens.Exam);

    [Callable]
    public void MovePlayerToPosition(Transform target) => MovePlayerToPosition(target, null);

    public void MovePlayerToPosition(Vector3 position) => PlayerFor(nameof(MovePlayerToPosition), "PlayerService")?.MoveToPosition(position, null);

    /// <summary>
    /// The callback is passed twice, but only one path uses it: With invokes it if player or target
    /// is missing, otherwise MoveToPosition receives it.
    /// </summary>
    public void MovePlayerToPosition(Transform? target, Action? onComplete) =>
        With(nameof(MovePlayerToPosition), "PlayerService", target, "Target", onComplete, (player, goal) => player.MoveToPosition(goal, onComplete));

    [Callable]
    public void MovePlayerThenStartDialogue(Transform? target)
    {
        // While a talk runs unpaused, the player isn't even moved. A paused talk, or none, lets
        // the call through.
        if (dt is { IsRunning: true, IsPaused: false })
        {
            return;
        }

        // A missing target or player costs only the walk: the talk starts on the spot, without a
        // warning.
        if (target == null || _players.PlayerManager is not { } player)
        {
            StartDialogueGuarded();
            return;
        }

        player.MoveToPosition(target, StartDialogueGuarded);
    }

    [Callable]
    public void CancelPlayerMovement() => _players.PlayerManager?.CancelMoveToPosition();

    [Callable]
    public void SitPlayerOnChair(Transform chair) => SitPlayerOnChair(chair, null);

    public void SitPlayerOnChair(Transform? chair, Action? onSeated) =>
        With(nameof(SitPlayerOnChair), "PlayerManager", chair, "Chair", onSeated, (player, seat) => player.SitOnChair(seat, onSeated));

    [Callable]
    public void SitPlayerThenStartDialogue(Transform? chair)
    {
        // Checked before seating, so a running talk doesn't have its player put on a chair.
        if (dt is { IsRunning: true, IsPaused: false })
        {
            return;
        }

        if (chair == null || _players.PlayerManager is not { } player)
        {
            StartDialogueGuarded();
            return;
        }

        player.SitOnChair(chair, StartDialogueGuarded);
    }

    [Callable]
    public void SitPlayerOnChairImmediate(Transform chair) =>
        With(nameof(SitPlayerOnChairImmediate), "PlayerManager", chair, "Chair", null, static (player, seat) => player.SitOnChairImmediate(seat));

    [Callable]
    public void StandPlayerUp() => StandPlayerUp(null);

    public void StandPlayerUp(Action? onStoodUp)
    {
        if (PlayerFor(nameof(StandPlayerUp), "PlayerManager") is { } player)
        {
            player.StandUp(onStoodUp);
        }
        else
        {
            // With nobody to stand up, the callback runs immediately, after PlayerFor has logged
            // the warning.
            onStoodUp?.Invoke();
        }
    }

    /// <summary>
    /// Does nothing without a player, and unlike StandPlayerUp logs no warning.
    /// </summary>
    [Callable]
    public void ForceStandPlayerUp() => _players.PlayerManager?.ForceStandUp();

    [Callable]
    public void TeleportPlayer(Transform target) => TeleportPlayer(target, Vector3.Zero);

    /// <param name="offset">In the target's own axes.</param>
    [Callable]
    public void TeleportPlayer(Transform target, Vector3 offset) =>
        With(nameof(TeleportPlayer), "PlayerManager", target, "Target", null, (player, goal) => player.TeleportToTransform(goal, offset));

    public void TeleportPlayer(Vector3 position, Quaternion rotation) => PlayerFor(nameof(TeleportPlayer), "PlayerManager")?.Teleport(position, rotation);

    /// <summary>
    /// The second argument only words the warning; the lookup is the same whichever name is passed.
    /// </summary>
    private PlayerManager? PlayerFor(string operation, string missing)
    {
        PlayerManager? player = _players.PlayerManager;
        if (player == null)
        {
            Log.Warning($"[DialogueTrigger] {operation}: {missing} is null!");
        }

        return player;
    }

    /// <summary>Where it can't be done, whoever waits for it goes on at once.</summary>
    private void With(string operation, string missing, Transform? target, string name, Action? onComplete, Action<PlayerManager, Transform> act)
    {
        PlayerManager? player = PlayerFor(operation, missing);
        // The target is reported only when there is a player, so one call logs at most one
        // warning.
        if (player != null && target == null)
        {
            Log.Warning($"[DialogueTrigger] {operation}: {name} is null!");
        }

        if (player == null || target == null)
        {
            onComplete?.Invoke();
            return;
        }

        act(player, target);
    }
}
