using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Effects;

namespace Corvane.Game.Combat.Feel;

/// <summary>Plays its effects anew whenever it is switched on, and goes back to the pool by itself.</summary>
public sealed class PooledHitEffect : Component
{
    public float lifeTime = 1f;
    public bool isPersistent;

    private readonly List<EffectEmitter> _emitters = [];
    private VFXEffectPooler? _pooler;
    private Transform? _carrier;
    private Vector3 _offset;
    private double _until;

    public void Initialize(VFXEffectPooler pooler) => _pooler = pooler;

    /// <summary>Goes along with what it happened to, in the distance that it has now.</summary>
    public void StayWith(Transform carrier) => (_carrier, _offset) = (carrier, Transform.Position - carrier.Position);

    public void ReturnToPool()
    {
        _carrier = null;
        if (_pooler.IsAlive())
        {
            _pooler.ReturnToPool(Object);
        }
        else
        {
            Object.SetActive(false);
        }
    }

    protected override void OnWake() => Object.GetAllBelow(_emitters, true);

    protected override void OnEnable()
    {
        // Makers copy it switched on once before anybody has a use for it.
        if (_pooler == null)
        {
            return;
        }

        _until = Time.Now + lifeTime;
        foreach (EffectEmitter emitter in _emitters)
        {
            emitter.Restart(false);
        }
    }

    protected override void OnFrame()
    {
        if (_carrier.IsAlive())
        {
            Transform.Position = _carrier.Position + _offset;
        }

        if (!isPersistent && _pooler != null && Time.Now >= _until)
        {
            ReturnToPool();
        }
    }

    protected override void OnDisable()
    {
        foreach (EffectEmitter emitter in _emitters)
        {
            emitter.Stop(true, false);
        }
    }
}
