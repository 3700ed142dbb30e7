/*
 * One key press only sets a flag; from then on each frame moves Down towards 1, stretches the
 * sheet to match and, at 1, calls Finish, while a defeat sets both flag and progress back.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Quests.World;

/// <summary>A roller shutter that the interact key pulls down, and that is heard.</summary>
public sealed class Shutter : StepPart
{
    private const float LeastShown = 0.02f, BetweenSqueaks = 0.55f;

    /// <summary>What comes down, hung by its upper edge.</summary>
    [MustBeSet] public Transform? sheet;
    public float seconds = 3f;
    public string prompt = "PULL_SHUTTER";
    public string sound = "ShutterDown";

    [Inject] private AudioManager _audio = null!;

    private double _squeaksAt;
    private bool _falls;

    /// <summary>From 0, up, to 1.</summary>
    public float Down { get; private set; }

    public override bool IsInHand => _falls;

    internal override bool IsOffered => !_falls;

    /// <summary>
    /// Once it is down, the key does again what it does without this part.
    /// </summary>
    internal override bool HasKey => Down < 1f;

    internal override bool OnKey()
    {
        _falls = true;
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

        // With 3 seconds, a frame of 0.03 s adds 0.01; the cap lets Down end at exactly 1.
        Down = MathF.Min(1f, Down + Time.FrameTime / seconds);
        Show();
        if (Time.Now >= _squeaksAt)
        {
            _squeaksAt = Time.Now + BetweenSqueaks;
            _audio.PlaySFXAtPosition(sound, sheet!.Position);
        }

        if (Down >= 1f)
        {
            _falls = false;
            Finish();
        }
    }

    private protected override void OnInterrupted()
    {
        (Down, _falls) = (0f, false);
        Show();
    }

    /// <summary>
    /// Only the height changes, and it is eased: Down at 0.25 gives about 0.16, and at 0 the floor
    /// keeps 0.02.
    /// </summary>
    private void Show() => sheet!.LocalScale = new Vector3(1f, MathF.Max(LeastShown, Maths.SmoothStep(0f, 1f, Down)), 1f);
}
