/*
 * Starts a weather effect by name and ends at once, leaving the effect running. Rain goes through
 * the Weather service if there is one; other names go to the effect pooler.
 */
using System.Numerics;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Core.Audio;
using Corvane.Game.Talk.Trees;
using Corvane.Game.Town;

namespace Corvane.Game.Steps;

/// <summary>Lets it rain, or whatever the effect is called, until somebody stops it.</summary>
public sealed class SpawnWeatherVFXAction : ActionTask
{
    public string effectName = "";

    public override string Summary => $"🌧 Spawn Weather: {effectName}";

    /// <summary>
    /// A returned text names the missing service; null means ready. Execute relies on this when it
    /// uses the pooler unchecked.
    /// </summary>
    protected override string? Initialize() => Service<VFXEffectPooler>() == null ? "VFXEffectPooler not found in DI container!" : null;

    protected override void Execute()
    {
        if (effectName.Length == 0)
        {
            Fail("Effect name is empty!", true);
            return;
        }

        // If no Weather service is found, even this name falls through to the pooler.
        if (effectName == Weather.Drops && Service<Weather>() is { } weather)
        {
            weather.CallRain();
        }
        else
        {
            Service<VFXEffectPooler>()!.Spawn(effectName, Vector3.Zero, Quaternion.Identity, Service<AudioManager>());
        }

        EndAction();
    }
}
