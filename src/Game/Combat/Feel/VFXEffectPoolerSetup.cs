/*
 * On start it makes and registers a pooler if the registry has none, then lends it this database
 * and fills its pools.
 */
using Corvane.Engine;

namespace Corvane.Game.Combat.Feel;

/// <summary>Makes sure that a scene has effects, also when it is played alone.</summary>
public sealed class VFXEffectPoolerSetup : Component
{
    public VFXEffectDatabase? database;

    [Inject] private VFXEffectRegistry _registry = null!;

    protected override void OnStart()
    {
        VFXEffectPooler? pooler = _registry.Instance;
        if (pooler == null)
        {
            pooler = World.Create(nameof(VFXEffectPooler)).Add<VFXEffectPooler>();
            _registry.Register(pooler);
        }

        // A pooler that already has a database keeps it, and this one is ignored.
        if (pooler.database == null && database != null)
        {
            pooler.database = database;
            pooler.Initialize();
        }
    }
}
