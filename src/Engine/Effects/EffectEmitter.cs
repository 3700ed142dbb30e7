using System.Numerics;
using Corvane.Engine.Content;

namespace Corvane.Engine.Effects;

/// <summary>Plays an effect on its object. With the ones on objects below it, it can be started and stopped as one.</summary>
public sealed class EffectEmitter : Component
{
    private const int MostSpent = 6;

    private readonly Queue<Effect> _spent = new();
    private float _rate = 1f;
    private Effect? _effect;
    private float _scale = 1f;

    /// <summary>The effect's name.</summary>
    public string Effect { get; set; } = "";

    public bool PlaysAtOnce { get; set; } = true;

    public Vector3 Offset { get; set; }

    /// <summary>Its size, also while it plays.</summary>
    public float Scale
    {
        get => _scale;
        set
        {
            _scale = value;
            if (_effect != null)
            {
                _effect.Scale = value;
            }
        }
    }

    /// <summary>Stays where it was started instead of going along.</summary>
    public bool StaysBehind { get; set; }

    /// <summary>How many pieces appear, against what the effect says.</summary>
    public float Rate
    {
        get => _rate;
        set
        {
            _rate = MathF.Max(0f, value);
            if (_effect != null)
            {
                _effect.Rate = _rate;
            }
        }
    }

    [NotAuthored]
    public bool IsPlaying => _effect is { IsOver: false };

    /// <summary>Goes on while it plays already.</summary>
    public void Play(bool withChildren = true)
    {
        if (_effect is not { IsOver: false, IsEmitting: true })
        {
            // Its last pieces may still be in the air: an older one serves again.
            if (_effect != null)
            {
                _spent.Enqueue(_effect);
            }

            _spent.TryPeek(out Effect? oldest);
            _effect = StaysBehind
                ? Host.Effects.Play(Effect, Transform.PointToWorld(Offset), Transform.Forward, oldest)
                : Host.Effects.PlayOn(Effect, Transform, Offset, oldest);
            if (oldest != null && (_effect == oldest || _spent.Count > MostSpent))
            {
                _spent.Dequeue();
            }

            if (_effect != null)
            {
                (_effect.Scale, _effect.Rate) = (Scale, Rate);
            }
        }

        ForChildren(withChildren, static emitter => emitter.Play(false));
    }

    public void Restart(bool withChildren = true)
    {
        Stop(true, withChildren);
        Play(withChildren);
    }

    /// <summary>Lets living pieces finish, or takes them away too.</summary>
    public void Stop(bool clear = false, bool withChildren = true)
    {
        _effect?.Stop(clear);
        ForChildren(withChildren, clear ? static emitter => emitter.Stop(true, false) : static emitter => emitter.Stop(false, false));
    }

    protected internal override void OnEnable()
    {
        if (PlaysAtOnce)
        {
            Play(false);
        }
    }

    protected internal override void OnDisable() => Stop(false, false);

    private void ForChildren(bool isWanted, Action<EffectEmitter> action)
    {
        if (!isWanted)
        {
            return;
        }

        var below = new List<EffectEmitter>();
        Object.GetAllBelow(below);
        foreach (EffectEmitter emitter in below)
        {
            if (emitter != this)
            {
                action(emitter);
            }
        }
    }
}
