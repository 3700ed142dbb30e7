/*
 * Stops a weather effect by name and ends at once. The name picks the way: rain is ended by the
 * Weather service, any other by the pooler. An empty name stops nothing and isn't a failure.
 */
using Corvane.Game.Combat.Feel;
using Corvane.Game.Talk.Trees;
using Corvane.Game.Town;

namespace Corvane.Game.Steps;

/// <summary>Ends what <see cref="SpawnWeatherVFXAction"/> has begun.</summary>
public sealed class StopWeatherVFXAction : ActionTask
{
    public string effectName = "";
    /// <summary>
    /// This and fadeOutDelay reach only the pooler; EndRain takes neither.
    /// </summary>
    public bool fadeOut = true;

    /// <summary>Seconds in which what is in the air may come down.</summary>
    public float fadeOutDelay = 3f;

    public override string Summary => $"🌤 Stop Weather: {effectName}";

    protected override string? Initialize() => Service<VFXEffectPooler>() == null ? "VFXEffectPooler not found in DI container!" : null;

    protected override void Execute()
    {
        if (effectName == Weather.Drops)
        {
            Service<Weather>()?.EndRain();
        }
        else if (effectName.Length > 0)
        {
            Service<VFXEffectPooler>()!.StopPersistent(effectName, fadeOut, fadeOutDelay);
        }

        EndAction();
    }
}
