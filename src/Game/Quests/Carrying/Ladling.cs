using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Core.Audio;
using Corvane.Game.Quests.World;
using Corvane.Game.Things;

namespace Corvane.Game.Quests.Carrying;

/// <summary>
/// Something that is filled while the interact key is held: let go at the rim. Every bowl counts, and whoever gets too much has it on
/// his sleeve. Calls: when=begin, right, little and much, and a number, or its word, for each bowl.
/// </summary>
public sealed class Ladling : StepPart
{
    /// <summary>From here on a bowl is full, and there it runs over.</summary>
    private const float Right = 0.85f, Rim = 1f, Over = 1.15f;
    private const float BetweenBowls = 0.7f, BetweenNoises = 0.3f;

    /// <summary>So near somebody is asked to help.</summary>
    private const float SpeaksWithin = 9f;

    /// <summary>Seen from beside, above and beyond the bowl, with whoever pours; until he goes that far away.</summary>
    private const float Beside = 1.1f, Above = 0.72f, Beyond = 0.55f, Lens = 50f, Gone = 2.6f;

    /// <summary>The middle of the picture lies so far above the bowl, and towards him.</summary>
    private const float Higher = 0.31f, Nearer = 0.2f;

    /// <summary>How near he comes; and his arm stays over the bowl until he goes.</summary>
    private const float Reach = 0.62f, Long = 600f;

    /// <summary>A bowl is so much narrower at its bottom.</summary>
    private const float AtBottom = 0.55f;

    public int bowls = 9;

    /// <summary>The seconds in which the first one is full, and the last.</summary>
    public float fillsIn = 1.6f;
    public float fillsInAtEnd = 0.9f;

    /// <summary>What the interact key says meanwhile, and what is heard.</summary>
    public string prompt = "WORK_LADLE";
    public string noise = "Splash";
    public string drops = "Slosh";

    /// <summary>What he pours with, and how.</summary>
    public string ladle = "ladle";
    public ClipTransition? pours;

    /// <summary>What is in the bowl: it stands as high as it is full, up to here.</summary>
    public Transform? surface;
    public float depth = 0.06f;

    [Inject] private AudioManager _audio = null!;
    [Inject] private UserInterface _interface = null!;

    private Vector3 _bottom, _size;
    private double _noiseAt, _nextAt;
    private bool _isPouring, _isAsked;
    private HeldThing? _ladle;

    /// <summary>How full the bowl is that stands there now: 1 is the rim. It stays so until the next one takes its place.</summary>
    public float Level { get; private set; }

    /// <summary>How many bowls have been filled, and how many of them well.</summary>
    public int Filled { get; private set; }

    public int Well { get; private set; }

    public bool IsPouring => _isPouring;

    public override bool IsInHand => _isPouring;

    /// <summary>Full bowls stay on their stall as long as the market is on.</summary>
    public override bool MayLeave => !IsOneOfMany || Filled < bowls || Step.Quest is not { status: QuestStatus.Active };

    /// <summary>One looks into the bowl.</summary>
    internal override bool NeedsPicture => IsLookedAt;

    internal override bool HasKey => Filled < bowls;

    internal override bool OnKey()
    {
        if (_isPouring || Time.Now < _nextAt)
        {
            return false;
        }

        (_isPouring, Level, _noiseAt) = (true, 0f, 0.0);
        Look();
        TakeLadle();
        return true;
    }

    protected override void OnStart()
    {
        (_bottom, _size) = (surface?.LocalPosition ?? default, surface?.LocalScale ?? default);
        Offer();
        ShowLevel();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (Filled >= bowls || !IsPlayerWithin(Gone))
        {
            LookAway();
            PutLadleBack();
        }

        if (!_isAsked && Step.IsOpen && IsPlayerWithin(SpeaksWithin))
        {
            _isAsked = true;
            Say("begin");
        }

        if (!_isPouring)
        {
            return;
        }

        Level += Time.FrameTime / float.Lerp(fillsIn, fillsInAtEnd, Filled / MathF.Max(1f, bowls - 1f));
        ShowLevel();
        if (Time.Now >= _noiseAt)
        {
            _noiseAt = Time.Now + BetweenNoises;
            _audio.PlaySFXAtPosition(noise, Transform.Position);
        }

        if (Level >= Over || !_interface.Actions[Actions.Player]["Interact"].IsDown)
        {
            Serve();
        }
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        _isPouring = false;
        PutLadleBack();
    }

    /// <summary>Where the step counts tables, or stalls, all its bowls together are one.</summary>
    private bool IsOneOfMany => Step.Spawn.isOneOfMany;

    /// <summary>Nobody calls for help across half the town: he asks whoever has come.</summary>
    private protected override void OnBegun() => _isAsked = false;

    private protected override void OnRestored(int done) => Filled = IsOneOfMany ? 0 : Math.Min(done, bowls - 1);

    private protected override void OnInterrupted() => (Filled, Well, _isPouring) = (IsOneOfMany ? 0 : Step.Progress?.current ?? 0, 0, false);

    /// <summary>Beside what the key does stands which bowl it is, unless the task itself counts them.</summary>
    private void Offer() => Thing.Offer(IsOneOfMany ? $"{Host.Texts.Get(prompt)}  {Math.Min(Filled + 1, bowls)}/{bowls}" : prompt);

    private void Serve()
    {
        (_isPouring, _nextAt) = (false, Time.Now + BetweenBowls);
        Filled++;
        bool isOver = Level > Rim, isRight = !isOver && Level >= Right;
        Well += isRight ? 1 : 0;
        if (isOver)
        {
            Host.Effects.Play(drops, (surface ?? Transform).Position, Vector3.UnitY);
        }

        if (!Say(Filled))
        {
            Say(isOver ? "much" : isRight ? "right" : "little");
        }

        if (Filled >= bowls)
        {
            Finish();
            return;
        }

        Offer();
        if (!IsOneOfMany)
        {
            Step.Count();
        }
    }

    private void Look()
    {
        if (surface == null || Player is not { } player)
        {
            return;
        }

        if (!IsLookedAt || Filled == 0)
        {
            Vector3 bowl = surface.Position, ahead = Maths.Normalize(Maths.Level(bowl - player.Transform.Position));
            Vector3 aside = Vector3.Cross(ahead, Vector3.UnitY);

            // The pot stands on the other side.
            Vector3 eye = bowl + aside * (Vector3.Dot(aside, bowl - Transform.Position) < 0f ? -Beside : Beside) + ahead * Beyond + Vector3.UnitY * Above;
            LookFrom(eye, bowl - ahead * Nearer + Vector3.UnitY * Higher, Lens, 0.5f);
        }
    }

    private void TakeLadle()
    {
        if (surface == null || _ladle.IsAlive() || Player is not { Animator.Playback: { } body } player)
        {
            return;
        }

        // Nobody reaches into a bowl from two steps away.
        Vector3 way = Maths.Level(surface.Position - player.Transform.Position);
        if (way.Length() > Reach)
        {
            player.MoveToPosition(player.Transform.Position + way - Maths.Normalize(way) * Reach, null);
        }

        player.Transform.Rotation = Maths.Look(way);
        _ladle = HeldThing.Give(body, ladle);
        Gesture(body, pours, Long);
    }

    private void PutLadleBack()
    {
        if (_ladle.IsAlive())
        {
            _ladle.Object.Destroy();
            EndGestures();
        }

        _ladle = null;
    }

    private void ShowLevel()
    {
        if (surface != null)
        {
            surface.LocalPosition = _bottom + Vector3.UnitY * (depth * Math.Min(Level, Rim));
            surface.LocalScale = _size * float.Lerp(AtBottom, 1f, Math.Min(Level, Rim));
            surface.Object.SetActive(Level > 0f);
        }
    }
}
