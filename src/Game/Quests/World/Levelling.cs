using Corvane.Engine;
using Corvane.Engine.Cameras;
using Corvane.Engine.Content;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Quests.World;

/// <summary>
/// Stones that lie flat after one knock, if it comes while the bubble of a spirit level passes the middle. Calls: when=rules, good and
/// missed, and a number, or its word, for a stone that has a line of its own.
/// </summary>
public sealed class Levelling : StepPart
{
    /// <summary>The bubble goes there and back once in so many seconds, and counts so near the middle.</summary>
    private const float Swing = 1.8f, Near = 0.14f, Wide = 0.085f;

    private const float Rest = 0.7f, Lens = 42f, Gone = 2.6f;
    private const int Priority = 60;

    /// <summary>How many stones, in the order in which they appear.</summary>
    public List<SceneObject> stones = [];

    /// <summary>What runs to and fro, along its own x.</summary>
    [MustBeSet] public Transform? bubble;

    /// <summary>Where one sees it best.</summary>
    [MustBeSet] public Transform? eye;
    public string prompt = "WORK_KNOCK";

    [Inject] private AudioManager _audio = null!;

    private VirtualCamera? _shot;
    private double _restsUntil;

    public int Laid { get; private set; }

    public bool IsPlaying => _shot is { Object.ActiveSelf: true } && Laid < stones.Count;

    /// <summary>Whether a knock counts now.</summary>
    public bool IsLevel => Time.Now >= _restsUntil && MathF.Abs(FromMiddle) < Near;

    public override bool IsInHand => IsPlaying;

    internal override bool HasKey => Laid < stones.Count;

    /// <summary>Seconds until, or since, the bubble passes the middle.</summary>
    private float FromMiddle
    {
        get
        {
            float half = Swing * 0.5f, since = (float)(Time.Now % half);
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

        _audio.PlaySFXAtPosition("Block", Transform.Position);
        if (!IsLevel)
        {
            Say("missed");
            return true;
        }

        _restsUntil = Time.Now + Rest;
        stones[Laid++].SetActive(true);
        if (!Say(Laid))
        {
            Say("good");
        }

        if (Laid < stones.Count)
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
        if (_shot is { Object.ActiveSelf: true } && !IsPlayerWithin(Gone))
        {
            Look(false);
        }

        float offset = Time.Now < _restsUntil ? 0f : Wide * MathF.Sin((float)(Time.Now % Swing) * MathF.Tau / Swing);
        bubble!.LocalPosition = bubble.LocalPosition with { X = offset };
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        Look(false);
    }

    private protected override void OnBegun() => Say("rules");

    private protected override void OnRestored(int done)
    {
        Laid = Math.Min(done, stones.Count - 1);
        Show();
    }

    private protected override void OnInterrupted()
    {
        Laid = Math.Min(Step.Progress?.current ?? 0, stones.Count - 1);
        Show();
    }

    private void Show()
    {
        for (int i = 0; i < stones.Count; i++)
        {
            stones[i].SetActive(i < Laid);
        }
    }

    private void Look(bool looks)
    {
        if (looks && !_shot.IsAlive())
        {
            _shot = World.Create("Shot", Transform).Add<VirtualCamera>();
            (_shot.FieldOfView, _shot.BlendTime, _shot.Priority) = (Lens, 0.5f, Priority);
            _shot.Transform.Place(eye!.Position, Maths.Look(bubble!.Position - eye.Position));
        }

        if (_shot.IsAlive())
        {
            _shot.Object.SetActive(looks);
        }
    }
}
