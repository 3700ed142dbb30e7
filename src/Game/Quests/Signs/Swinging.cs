using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Core.Audio;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Signs;

/// <summary>
/// Something swings to and fro, and the interact key has to meet it while it passes the middle: the bubble of a spirit level over a
/// stone that is knocked flat, a cracker on its string before a mouth. Calls: when=rules, good and missed, and a number, or its word,
/// for a hit that has a line of its own.
/// </summary>
public sealed class Swinging : StepPart
{
    private const float GestureSeconds = 0.35f, LeftOver = 0.45f;
    private const float Rest = 0.7f, Lens = 42f, Gone = 2.6f, Leaves = 0.5f;

    /// <summary>It goes there and back once in so many seconds, so far to each side, and a press counts so many seconds beside the middle.</summary>
    public float swing = 1.8f;
    public float wide = 0.085f;
    public float near = 0.14f;

    [AtLeast(1)] public int needed = 4;

    /// <summary>What appears hit by hit.</summary>
    public List<SceneObject> shown = [];

    /// <summary>What swings, along its own x.</summary>
    [MustBeSet] public Transform? pendulum;

    /// <summary>Where one sees it best.</summary>
    [MustBeSet] public Transform? eye;

    /// <summary>Where the player stands meanwhile, if he is to be seen.</summary>
    public Transform? stand;

    /// <summary>What he does at each press.</summary>
    public ClipTransition? gesture;

    /// <summary>Whether each hit leaves less of it.</summary>
    public bool isEaten;

    public string prompt = "WORK_KNOCK";
    public string sound = "Block";

    [Inject] private AudioManager _audio = null!;

    private double _restsUntil;
    private Vector3? _size;

    /// <summary>Whether he has let go of the keys that brought him here: whoever presses them again walks away.</summary>
    private bool _hasStopped;

    public int Hits { get; private set; }

    public bool IsPlaying => IsLookedAt && Hits < needed;

    /// <summary>Whether a knock counts now.</summary>
    public bool IsMiddle => Time.Now >= _restsUntil && MathF.Abs(FromMiddle) < near;

    public override bool IsInHand => IsPlaying;

    /// <summary>What swings crosses the whole picture, and a sign on it would jump to and fro.</summary>
    internal override bool NeedsPicture => IsPlaying;

    internal override bool HasKey => Hits < needed;

    /// <summary>Seconds until, or since, it passes the middle.</summary>
    private float FromMiddle
    {
        get
        {
            float half = swing * 0.5f, since = (float)(Time.Now % half);
            return since > half * 0.5f ? since - half : since;
        }
    }

    internal override bool OnKey()
    {
        if (Time.Now < _restsUntil)
        {
            return false;
        }

        if (!IsPlaying)
        {
            // First he bends down and looks.
            Look(true);
            return true;
        }

        _audio.PlaySFXAtPosition(sound, Transform.Position);
        if (Player?.Animator?.Playback is { } body)
        {
            Gesture(body, gesture, GestureSeconds);
        }

        if (!IsMiddle)
        {
            Say("missed");
            return true;
        }

        _restsUntil = Time.Now + Rest;
        Hits++;
        Show();
        if (!Say(Hits))
        {
            Say("good");
        }

        if (Hits < needed)
        {
            Step.Count();
        }
        else
        {
            Look(false);
            Finish();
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
        bool isWalking = Player?.Input.move.LengthSquared() > Leaves * Leaves;
        _hasStopped |= !isWalking;
        if (IsLookedAt && (!IsPlayerWithin(Gone) || (stand != null && _hasStopped && isWalking)))
        {
            Look(false);
        }

        float offset = Time.Now < _restsUntil ? 0f : wide * MathF.Sin((float)(Time.Now % swing) * MathF.Tau / swing);
        pendulum!.LocalPosition = pendulum.LocalPosition with { X = offset };
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        Look(false);
    }

    private protected override void OnBegun() => Say("rules");

    private protected override void OnRestored(int done)
    {
        Hits = Math.Min(done, needed - 1);
        Show();
    }

    private protected override void OnInterrupted()
    {
        Hits = Math.Min(Step.Progress?.current ?? 0, needed - 1);
        Show();
    }

    private void Show()
    {
        for (int i = 0; i < shown.Count; i++)
        {
            shown[i].SetActive(i < Hits);
        }

        if (isEaten)
        {
            _size ??= pendulum!.LocalScale;
            pendulum!.LocalScale = _size.Value * Maths.Lerp(1f, LeftOver, Hits / (float)needed);
        }
    }

    private void Look(bool looks)
    {
        if (!looks)
        {
            LookAway();
            FreePlayer();
            return;
        }

        // It hangs in the middle of the picture, wherever it swings just now.
        Vector3 middle = pendulum!.Position - pendulum.Parent!.Right * pendulum.LocalPosition.X;
        LookFrom(eye!.Position, middle, Lens, stand == null ? 0.5f : 0f);
        if (stand != null && Player is { } player)
        {
            // With a cut, so that his friends are beside the new picture and not in it, and he faces what swings before him.
            player.Teleport(stand.Position, stand.Rotation);
            HoldPlayer(player);
            _hasStopped = false;
        }
    }
}
