/*
 * Passes each call on to the registered pooler; without one, calls that return an object give null
 * and the others do nothing.
 */
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using System.Numerics;

namespace Corvane.Game.Combat.Feel;

/// <summary>Stands before the pool of effects; without one nothing shows.</summary>
public sealed class VFXEffectRegistry : ManagerRegistry<VFXEffectPooler>
{
    public SceneObject? Spawn(string name, Vector3 position, Quaternion rotation, AudioManager? audio) => Instance?.Spawn(name, position, rotation, audio);

    /// <summary>
    /// Comes switched off, unlike what Spawn returns; the caller places it and switches it on.
    /// </summary>
    public SceneObject? Get(string name) => Instance?.GetInactive(name);

    public void ReturnToPool(SceneObject? instance) => Instance?.ReturnToPool(instance);

    public void StopPersistent(string name, bool fadeOut, float fadeOutDelay) => Instance?.StopPersistent(name, fadeOut, fadeOutDelay);
}
