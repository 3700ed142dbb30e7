/*
 * Plays clips against each other and blends them into one stance. Play makes a state current and
 * sets the pace of its fade, Advance then shifts weight to it from the others and adds up their
 * root steps, and Sample mixes the stances by those weights. A frozen copy of the last stance can
 * take part as one more source, which moves nothing. The last blend is also kept, to be shown
 * while nothing plays. Weights within the layer are apart from the layer's own weight, which
 * ClipPlayer uses to lay it over those below.
 */
namespace Corvane.Engine.Animation;

/// <summary>Clips that share one set of weights. A layer covers those below it, as far as its weight and its parts go.</summary>
public sealed class ClipLayer
{
    private readonly List<ClipState> _states = [];
    private Stance _frozen;
    private float _frozenWeight;
    private Stance _shown;
    private bool _hasShown;
    private float _fadeSpeed;
    private float _weightSpeed;

    internal ClipLayer(ClipPlayer player, int number)
    {
        Player = player;
        Number = number;
        // The body layer covers fully from the start; the others stay at 0, where ClipPlayer
        // passes them over, until something plays on them.
        Weight = TargetWeight = number == 0 ? 1f : 0f;
    }

    public ClipPlayer Player { get; }

    public int Number { get; }

    /// <summary>The parts of the body that it moves.</summary>
    public BodyParts Parts { get; set; } = BodyParts.All;

    public ClipState? Current { get; private set; }

    /// <summary>How much it covers what lies below.</summary>
    public float Weight { get; private set; }

    internal float TargetWeight { get; private set; }

    internal bool IsFading => Current != null && Current.RawWeight < 1f && _fadeSpeed > 0f;

    /// <summary>The state of a clip or mixer, made when it is asked for the first time.</summary>
    public ClipState StateOf(IMotion motion)
    {
        foreach (ClipState known in _states)
        {
            // Motions are compared by reference and states stay in the list, so a motion has one
            // state per layer and keeps it after a stop.
            if (known.Motion == motion)
            {
                return known;
            }
        }

        var state = new ClipState(this, motion);
        _states.Add(state);
        return state;
    }

    /// <summary>Goes to another weight, where the layer below shows through again; at 0 it stops.</summary>
    public void FadeTo(float weight, float seconds)
    {
        weight = Maths.Clamp01(weight);
        if (TargetWeight != weight)
        {
            // ClipPlayer places the feet by the target weight, not the present one, so a new
            // target moves them at once.
            Player.MoveFeet();
        }

        // Has to be set before ReachWeight, which stops the states only if the target is 0 too.
        TargetWeight = weight;
        // The pace is for the whole way from 0 to 1: with 0.4 seconds, going from 0.5 to 1 takes
        // 0.2.
        _weightSpeed = seconds > 0f ? 1f / seconds : 0f;
        if (seconds <= 0f)
        {
            ReachWeight(weight);
        }

        Player.MarkStale();
    }

    /// <summary>Ends all its clips at once. What the body last did stays until something else plays.</summary>
    public void Stop()
    {
        if (Number > 0)
        {
            FadeTo(0f, 0f);
            return;
        }

        StopStates();
    }

    internal ClipState Play(IMotion motion, float fade, bool fromStart)
    {
        ClipState state = StateOf(motion);
        bool isAlone = SumOfOthers(state) <= 0f;
        bool isRestart = fromStart && state.IsPlaying;
        if (state != Current || isRestart)
        {
            Player.MoveFeet();
        }

        if (fade > 0f && Weight > 0f && _hasShown && (isRestart || (isAlone && !state.IsPlaying)))
        {
            // A clip can't fade into itself, and after a stop there is nothing else to fade from.
            Freeze();
            state.RawWeight = 0f;
            isAlone = false;
        }

        if (fromStart || state.HasEnded)
        {
            state.NormalizedTime = state.Speed < 0f ? 1f : 0f;
        }

        state.IsPaused = false;
        Current = state;
        _fadeSpeed = fade > 0f ? 1f / fade : 0f;
        // With nothing to fade from, or a layer that is itself unseen, the state takes full weight
        // at once and the layer's own weight does the fading in.
        if (fade <= 0f || isAlone || Weight <= 0f)
        {
            state.RawWeight = 1f;
            StopOthers();
        }

        // A layer already on its way to 1 keeps its pace, unless a fade of 0 asks for full weight
        // now.
        if (TargetWeight < 1f || (fade <= 0f && Weight < 1f))
        {
            FadeTo(1f, fade);
        }

        Player.MarkStale();
        return state;
    }

    internal RootStep Advance(float frameTime)
    {
        if (Weight != TargetWeight)
        {
            ReachWeight(Maths.MoveToward(Weight, TargetWeight, frameTime * _weightSpeed));
        }

        if (IsFading)
        {
            float weight = MathF.Min(1f, Current!.RawWeight + frameTime * _fadeSpeed);
            float others = SumOfOthers(Current);
            // The others shrink in proportion so that the sum stays 1: if the current goes from
            // 0.2 to 0.4, others at 0.6 and 0.2 are multiplied by 0.6 / 0.8 and become 0.45 and
            // 0.15.
            Share(others > 0f ? (1f - weight) / others : 0f);
            Current.RawWeight = weight;
            if (weight >= 1f)
            {
                StopOthers();
            }
        }

        RootStep step = default;
        for (int i = 0; i < _states.Count; i++)
        {
            if (_states[i].IsPlaying)
            {
                step += _states[i].Advance(frameTime) * _states[i].RawWeight;
            }
        }

        return step;
    }

    /// <summary>Blends its clips. Feet follow the current one at once: what they owe the ground is worked off step by step.</summary>
    internal bool Sample(in PartnerBody partner, out Stance stance)
    {
        stance = _frozen;
        float total = _frozenWeight;
        bool hasCurrent = false;
        FootStance right = default, left = default;
        for (int i = 0; i < _states.Count; i++)
        {
            ClipState state = _states[i];
            float weight = state.RawWeight;
            // A current state that has just begun to fade in is sampled even at weight 0, because
            // the feet already follow it.
            if (weight <= 0f && !(state == Current && IsFading))
            {
                continue;
            }

            state.Sample(partner, out Stance sampled);
            if (state == Current)
            {
                hasCurrent = true;
                (right, left) = (sampled.RightFoot, sampled.LeftFoot);
            }

            total += weight;
            // True while nothing before it had weight; taking the stance whole also avoids
            // dividing by a total of 0.
            if (total <= weight)
            {
                stance = sampled;
            }
            else
            {
                // A running average: weights 0.5, 0.3 and 0.2 blend in with shares of 1, 0.375 and
                // 0.2, which leaves each with its own weight.
                stance.MoveTo(sampled, weight / total);
            }
        }

        if (!hasCurrent && total <= 0f)
        {
            stance = _shown;
            return _hasShown;
        }

        if (hasCurrent && IsFading)
        {
            Follow(ref stance.RightFoot, right);
            Follow(ref stance.LeftFoot, left);
        }

        _shown = stance;
        _hasShown = true;
        return true;
    }

    private static void Follow(ref FootStance foot, in FootStance wanted)
    {
        // Only place and yaw are taken over; anything else about the foot stays blended.
        foot.Place = wanted.Place;
        foot.Yaw = wanted.Yaw;
    }

    private void ReachWeight(float weight)
    {
        Weight = weight;
        if (weight <= 0f && TargetWeight <= 0f)
        {
            StopStates();
            // Without this, the next clip would fade from a stance that the layer no longer shows.
            _hasShown = false;
        }
    }

    private void StopStates()
    {
        // Cleared first, since StopOthers spares the current state.
        Current = null;
        StopOthers();
    }

    private void Freeze()
    {
        _frozen = _shown;
        // Share also scales the frozen weight, so that is set to 1 only afterwards.
        Share(0f);
        _frozenWeight = 1f;
    }

    private float SumOfOthers(ClipState state)
    {
        float sum = _frozenWeight;
        foreach (ClipState other in _states)
        {
            sum += other == state ? 0f : other.RawWeight;
        }

        return sum;
    }

    private void Share(float factor)
    {
        _frozenWeight *= factor;
        foreach (ClipState state in _states)
        {
            if (state != Current)
            {
                state.RawWeight *= factor;
            }
        }
    }

    private void StopOthers()
    {
        _frozenWeight = 0f;
        foreach (ClipState state in _states)
        {
            if (state != Current && state.RawWeight >= 0f && (state.RawWeight > 0f || state.NormalizedTime != 0f))
            {
                state.Stop();
            }
        }
    }
}
