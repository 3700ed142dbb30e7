/*
 * A press of the key starts the fall, and the frames carry it on: first Down climbs to 1 and the
 * sheet is stretched to match, then the finished picture is held for a while, and only then does
 * the step finish. The key sets the player and the lens in place once; nothing moves until the
 * next frame sees _falls. Whether it ends, is interrupted or is switched off, the view goes back
 * through Leave.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Core.Audio;
using Corvane.Game.Kit;
using Corvane.Game.Quests.World;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Quests.Watching;

/// <summary>A roller shutter that the interact key pulls down, and that is heard.</summary>
public sealed class Shutter : StepPart
{
    private const float LeastShown = 0.02f, SecondsBetweenSqueaks = 0.55f;
    private const float LensDegrees = 44f, EyeHeight = 1.3f, FreeAroundMetres = 3.5f;

    /// <summary>What comes down, hung by its upper edge.</summary>
    [MustBeSet] public Transform? sheet;
    public float seconds = 3f;

    /// <summary>How long one looks at it once it is down.</summary>
    public float silence = 2.5f;

    /// <summary>From where it is seen, and where whoever pulls it stands.</summary>
    public Transform? eye;
    public Transform? stand;

    public string prompt = "PULL_SHUTTER";
    public string sound = "ShutterDown";

    [Inject] private AudioManager _audio = null!;
    [Inject] private UIRegistry _uiRegistry = null!;

    private double _squeaksAt;
    private float _still;
    private bool _falls;

    /// <summary>From 0, up, to 1.</summary>
    public float Down { get; private set; }

    public override bool IsInHand => _falls;

    internal override bool IsOffered => !_falls;

    /// <summary>
    /// Still true during the fall, when IsOffered is already false; once Down is 1 there is no key
    /// until an interruption sets it back to 0.
    /// </summary>
    internal override bool HasKey => Down < 1f;

    internal override bool OnKey()
    {
        _falls = true;
        if (stand != null)
        {
            Player?.Teleport(stand.Position, stand.Rotation);
        }

        if (eye != null)
        {
            // The sheet's own position is its upper edge, so only X and Z come from it; with this
            // object at height 2 the lens aims at 3.3.
            LookFrom(eye.Position, sheet!.Position with { Y = Transform.Position.Y + EyeHeight }, LensDegrees, 0.8f);
            _uiRegistry.ShowPlayerHUD(false);
            _uiRegistry.DisableInteractionUI();
            Empty(eye.Position);
        }

        return true;
    }

    protected override void OnStart()
    {
        Thing.Offer(prompt);
        Show();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (!_falls)
        {
            return;
        }

        if (Down >= 1f)
        {
            _still += Time.FrameTime;
            if (_still >= silence)
            {
                // Cleared before Finish, so that IsInHand is already false when the step is told.
                _falls = false;
                Leave();

                // Else the view would come from behind what has just come down.
                Player?.LookAhead();
                Finish();
            }

            return;
        }

        // Capped at exactly 1, which starts the wait in the next frame; with 3 seconds, a frame of
        // 0.1 adds about 0.033.
        Down = MathF.Min(1f, Down + Time.FrameTime / seconds);
        Show();
        if (Time.Now >= _squeaksAt)
        {
            _squeaksAt = Time.Now + SecondsBetweenSqueaks;
            _audio.PlaySFXAtPosition(sound, sheet!.Position);
        }
    }

    private protected override void OnInterrupted()
    {
        (Down, _still, _falls) = (0f, 0f, false);
        Leave();
        Show();
    }

    protected override void OnDisable()
    {
        Leave();
        base.OnDisable();
    }

    private void Leave()
    {
        // Without an eye the HUD was never hidden, so there is nothing to give back.
        if (IsLookedAt)
        {
            LookAway();
            _uiRegistry.ShowPlayerHUD(true);
            World.Find<FigurantPool>()?.OpenAll();
        }
    }

    /// <summary>Nobody walks through the picture.</summary>
    private void Empty(Vector3 from)
    {
        if (World.Find<FigurantPool>() is { } people)
        {
            people.Close(from, FreeAroundMetres);
            people.Close((from + Transform.Position) * 0.5f, FreeAroundMetres);
            people.MakeRoom([Transform.Position], Maths.Normalize(Maths.Level(from - Transform.Position)));
        }
    }

    /// <summary>
    /// Slow at both ends: a Down of 0.25 shows about 0.16 of the height, and 0 still shows 0.02.
    /// </summary>
    private void Show() => sheet!.LocalScale = new Vector3(1f, MathF.Max(LeastShown, Maths.SmoothStep(0f, 1f, Down)), 1f);
}
