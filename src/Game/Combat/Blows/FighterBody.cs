using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Attacks;

namespace Corvane.Game.Combat.Blows;

/// <summary>
/// The body of everybody who gives and takes blows. It does one thing at a time: whatever forces it into another state ends
/// the one before, and all who had a part in that hear of it. What becomes of a blow stands in <see cref="Take"/>.
/// </summary>
public sealed partial class FighterBody : Component
{
    private const float LyingAfterPair = 0.25f;

    private IFighter? _fighter;
    private CharacterCombat? _combat;
    private CharacterBody? _body;
    private ClipPlayer? _clips;

    public FighterBody()
    {
        (_reeling, _push) = (new RepeatedRoutine(this, Reeling), new RepeatedRoutine(this, Pushed));
        (_stun, _fall, _landing) = (new RepeatedRoutine(this, Stunned), new RepeatedRoutine(this, LieAndRise), new RepeatedRoutine(this, Land));
    }

    /// <summary>Raised with the state before and the new one.</summary>
    public event Action<FighterState, FighterState>? StateChanged;

    [NotAuthored]
    public FighterState State { get; private set; }

    /// <summary>The move that has him together with somebody else.</summary>
    [NotAuthored]
    public FighterPair? Pair { get; private set; }

    /// <summary>How far from his place the picture shows him, see <see cref="Feel.ShownApart"/>.</summary>
    [NotAuthored]
    public Vector3 ShownAside { get; internal set; }

    public bool IsFree => State == FighterState.Free;

    /// <summary>On the ground, on the way there or on the way up.</summary>
    public bool IsDown => State is FighterState.Falling or FighterState.Lying or FighterState.Rising or FighterState.Dead;

    /// <summary>Whether the body obeys its owner: it may walk, or is busy with something that he has begun himself.</summary>
    public bool IsInControl => State is FighterState.Free or FighterState.Attacking or FighterState.Guarding;

    /// <summary>The body of a fighter; whoever asks first gives him one.</summary>
    public static FighterBody Of(SceneObject fighter) => fighter.Get<FighterBody>() ?? fighter.Add<FighterBody>();

    /// <summary>Whether the fighter may now begin to attack, guard or dodge.</summary>
    public bool CanBegin(FighterState deed) => State switch
    {
        FighterState.Free => true,
        FighterState.Attacking => true,
        FighterState.Guarding => deed is FighterState.Attacking or FighterState.Dodging,
        FighterState.Hit => CanBreakFree && deed is FighterState.Guarding or FighterState.Dodging,
        _ => false,
    };

    /// <summary>Begins to attack, guard or dodge, and ends what was before.</summary>
    /// <returns>False when the body can't.</returns>
    public bool Begin(FighterState deed)
    {
        if (!CanBegin(deed))
        {
            return false;
        }

        Change(deed);
        return true;
    }

    /// <summary>Is free again, if that was still going on.</summary>
    public void End(FighterState deed)
    {
        if (State == deed)
        {
            Change(FighterState.Free);
        }
    }

    internal void Enter(FighterPair pair)
    {
        _stun.Stop();
        _stunnedUntil = 0.0;
        Pair = pair;
        Change(FighterState.Paired);
    }

    internal void Leave(FighterPair pair, bool lies)
    {
        if (Pair != pair)
        {
            return;
        }

        Pair = null;

        // Who is taken out of the game in the middle of a move neither lies nor dies any more.
        bool isHere = IsActiveAndEnabled;
        lies &= isHere;
        if (State == FighterState.Paired)
        {
            Change(lies ? FighterState.Lying : FighterState.Free);
            if (lies)
            {
                GetUpAfter(0f, LyingAfterPair, Transform.Forward);
            }
        }

        if (isHere && _owedDeath is { } hit)
        {
            _owedDeath = null;
            Fighter?.Die(hit);
        }
    }

    protected override void OnWake()
    {
        _combat = Get<CharacterCombat>();
        _body = Get<CharacterBody>();
        _clips = Get<ClipPlayer>();
        _ragdoll = Get<Ragdoll>();
    }

    protected override void OnDisable() => Pair?.End();

    private IFighter? Fighter => _fighter ??= Get<IFighter>();

    private void Change(FighterState next)
    {
        FighterState before = State;
        if (next == before)
        {
            return;
        }

        State = next;
        WatchFall();
        if (before == FighterState.Hit)
        {
            EndReeling();
        }

        StateChanged?.Invoke(before, next);
    }
}

/// <summary>What a fighter's body does. It is never two of them.</summary>
public enum FighterState
{
    Free,
    Attacking,
    Guarding,
    Dodging,

    /// <summary>Reels from a blow.</summary>
    Hit,
    Stunned,
    Falling,
    Lying,
    Rising,

    /// <summary>Held together with another by one move, see <see cref="FighterPair"/>.</summary>
    Paired,
    Dead,
}
