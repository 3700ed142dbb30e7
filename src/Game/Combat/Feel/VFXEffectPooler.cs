/*
 * Keeps a queue of switched-off objects for each effect name and hands them out instead of
 * building new ones in the middle of a fight. Spawn finds the database entry, takes an object
 * through GetInactive, places it, switches it on and plays its sound; ReturnToPool switches it off
 * and queues it again. An object in use is listed in _activeEffects, which is how its queue is
 * found when it comes back. Persistent effects are also listed by name and end through
 * StopPersistent, which destroys them instead of queuing them.
 */
using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Effects;
using Corvane.Engine.Sound;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;

namespace Corvane.Game.Combat.Feel;

/// <summary>Hands out effects by name, made ahead and used again and again.</summary>
public sealed class VFXEffectPooler : Component
{
    /// <summary>
    /// Holds only what waits; GetInactive takes an object out and ReturnToPool puts it back.
    /// </summary>
    private readonly Dictionary<string, Queue<SceneObject>> _pools = [];
    /// <summary>
    /// Filled together with _pools, so that GetInactive can make one more when a queue has run
    /// empty.
    /// </summary>
    private readonly Dictionary<string, Template> _templateMap = [];
    private readonly Dictionary<SceneObject, string> _activeEffects = [];
    private readonly Dictionary<string, SceneObject> _persistentEffects = [];

    public VFXEffectDatabase? database;

    [Inject] private IPlayerService _players = null!;
    [Inject] private DialogueNotices _notices = null!;

    /// <summary>
    /// Used only within ClearBlows and empty between calls, which saves a new list each time.
    /// </summary>
    private readonly List<SceneObject> _left = [];

    /// <summary>
    /// Set only once a database was there, so OnStart tries again if an earlier call found none,
    /// and does nothing if one succeeded.
    /// </summary>
    private bool _isInitialized;

    /// <summary>All objects it keeps, in use or waiting.</summary>
    public int ObjectCount
    {
        get
        {
            // Nothing is counted twice: an object leaves its queue before it is listed as active,
            // and leaves that list before it is queued.
            int count = _activeEffects.Count;
            foreach (Queue<SceneObject> pool in _pools.Values)
            {
                count += pool.Count;
            }

            return count;
        }
    }

    public void Initialize()
    {
        if (database == null)
        {
            Log.Warning("[VFXEffectPooler] No VFXEffectDatabase assigned!");
            return;
        }

        _isInitialized = true;
        foreach (VFXEffectEntry entry in database.effects)
        {
            if (entry is { effectName.Length: > 0, effectTemplate: { } template })
            {
                CreatePool(entry.effectName, template, entry.poolSize);
            }
        }
    }

    public void CreatePool(string name, Template template, int size)
    {
        // The first pool of a name stays; a later call changes neither its template nor its size.
        if (!_pools.TryAdd(name, new Queue<SceneObject>()))
        {
            return;
        }

        _templateMap[name] = template;
        for (int i = 0; i < size; i++)
        {
            _pools[name].Enqueue(Make(name, template));
        }
    }

    /// <summary>
    /// The object comes switched off but already counts as in use, so the caller has to switch it
    /// on and give it back. A name without a pool gets one here, from the database.
    /// </summary>
    public SceneObject? GetInactive(string? name)
    {
        if (string.IsNullOrEmpty(name))
        {
            return null;
        }

        if (!_pools.TryGetValue(name, out Queue<SceneObject>? pool))
        {
            if (database == null)
            {
                return null;
            }

            if (database.GetEntry(name)?.effectTemplate is not { } template)
            {
                Log.Warning($"[VFXEffectPooler] Effect '{name}' not found in database!");
                return null;
            }

            CreatePool(name, template, database.GetEntry(name)!.poolSize);
            pool = _pools[name];
        }

        // The size of a pool is no limit. With three waiting and five asked for at once, the last
        // two are made here, and all five are queued when they come back. A waiting object that
        // was destroyed meanwhile is dropped and replaced.
        SceneObject instance = pool.TryDequeue(out SceneObject? waiting) && !waiting.IsDestroyed ? waiting : Make(name, _templateMap[name]);
        _activeEffects[instance] = name;
        return instance;
    }

    public SceneObject? Get(string? name)
    {
        SceneObject? instance = GetInactive(name);
        instance?.SetActive(true);
        return instance;
    }

    public SceneObject? Spawn(string? name, Vector3 position, Quaternion rotation, AudioManager? audio)
    {
        // A default quaternion is all zeros and turns nothing properly, so callers may pass it to
        // mean unturned.
        rotation = rotation == default ? Quaternion.Identity : rotation;
        VFXEffectEntry? entry = database?.GetEntry(name);
        if (entry is { isPersistent: true } && _persistentEffects.TryGetValue(name!, out SceneObject? living))
        {
            // A second call while the effect still shows gets the same object back, neither moved
            // nor sounded again.
            if (living is { IsDestroyed: false, IsActive: true })
            {
                return living;
            }

            _persistentEffects.Remove(name!);
        }

        if (GetInactive(name) is not { } instance)
        {
            return null;
        }

        if (entry is { isPersistent: true })
        {
            if (instance.Get<PooledHitEffect>() is { } kept)
            {
                // ClearBlows passes over what carries this mark, so a lasting effect survives the
                // start of a dialogue.
                kept.isPersistent = true;
            }

            _persistentEffects[name!] = instance;
        }

        if (entry is { preserveEffectTransform: true })
        {
            // Nobody else ever turns it, so it still stands as its template does.
            rotation = instance.Transform.Rotation;
        }

        if (entry is { followPlayer: true } && _players.PlayerTransform is { } player)
        {
            // The given position is not used to place an effect that follows; it sits at
            // followOffset from the player. Without a player it is placed like the others.
            instance.Transform.SetParent(player, false);
            instance.Transform.LocalPosition = entry.followOffset;
            instance.Transform.LocalRotation = rotation;
        }
        else
        {
            instance.Transform.SetParent(Transform, false);
            instance.Transform.Place(position, rotation);
            KeepOffLens(instance, position);
        }

        // Switched on only after it is placed, so it never shows where it was last used.
        instance.SetActive(true);
        if (audio != null && entry is { sfxName.Length: > 0 })
        {
            PlaySound(audio, entry, instance, position);
        }

        return instance;
    }

    /// <summary>In a small room the eye is near: what bursts there mustn't fill the picture.</summary>
    private void KeepOffLens(SceneObject effect, Vector3 place)
    {
        if (effect.GetBelow<EffectEmitter>(true) is { } emitter)
        {
            emitter.Scale = CharacterCombat.SizeSeenFrom(Host.Cameras.Main, place);
        }
    }

    public void StopPersistent(string? name, bool fadeOut, float fadeOutDelay)
    {
        // The name is forgotten even if the object is already destroyed, so the next Spawn starts
        // afresh.
        if (string.IsNullOrEmpty(name) || !_persistentEffects.Remove(name, out SceneObject? instance) || instance.IsDestroyed)
        {
            return;
        }

        // No longer listed, it can't go back into a queue, and OnDestroy won't cut its fading
        // short.
        _activeEffects.Remove(instance);
        if (!fadeOut)
        {
            instance.Destroy();
            return;
        }

        var emitters = new List<EffectEmitter>();
        instance.GetAllBelow(emitters, true);
        emitters.ForEach(static emitter => emitter.Stop(false, false));
        var sounds = new List<SoundSource>();
        instance.GetAllBelow(sounds, true);
        sounds.ForEach(static sound => sound.Stop());
        // Let go of its parent, it stays where it is while it fades and no longer follows the
        // player.
        instance.Transform.SetParent(null);
        instance.DestroyAfter(fadeOutDelay);
    }

    public void ReturnToPool(SceneObject? instance)
    {
        if (instance is not { IsDestroyed: false })
        {
            return;
        }

        instance.SetActive(false);
        // Taking it off the list guards the queue: an object that isn't listed, such as one given
        // back twice, is destroyed instead of queued again. GetInactive skips it if it still
        // waits.
        if (_activeEffects.Remove(instance, out string? name) && _pools.TryGetValue(name, out Queue<SceneObject>? pool))
        {
            instance.Transform.SetParent(Transform, false);
            pool.Enqueue(instance);
        }
        else
        {
            instance.Destroy();
        }
    }

    /// <summary>Whoever talks has no star of the last blow on his back.</summary>
    private void ClearBlows()
    {
        foreach (SceneObject effect in _activeEffects.Keys)
        {
            // Only effects with a PooledHitEffect are cleared, and not those that were handed out
            // but are still switched off.
            if (effect is { IsDestroyed: false, ActiveSelf: true } && effect.Get<PooledHitEffect>() is { isPersistent: false })
            {
                _left.Add(effect);
            }
        }

        // Collected first, because ReturnToPool takes entries out of _activeEffects, which must
        // not happen while its keys are walked through.
        _left.ForEach(ReturnToPool);
        _left.Clear();
    }

    protected override void OnStart()
    {
        _notices.Started += ClearBlows;
        if (!_isInitialized)
        {
            Initialize();
        }
    }

    protected override void OnDestroy()
    {
        _notices.Started -= ClearBlows;
        // Those in use may hang on the player instead of below this object, so they are destroyed
        // one by one.
        foreach (SceneObject instance in _activeEffects.Keys)
        {
            instance.Destroy();
        }

        _activeEffects.Clear();
        _persistentEffects.Clear();
        _pools.Clear();
    }

    private void PlaySound(AudioManager audio, VFXEffectEntry entry, SceneObject instance, Vector3 position)
    {
        if (entry.isPersistent)
        {
            // A lasting sound is given the effect's own transform; a short one gets only the
            // place.
            audio.PlaySFXAtPosition(entry.sfxName, instance.Transform.Position, instance.Transform);
        }
        else if (Time.Scale > 0f)
        {
            audio.PlaySFXAtPosition(entry.sfxName, position);
        }
        else
        {
            // The place is passed by value, so the sound still comes from there if the effect has
            // gone back to its pool by then.
            Run(PlayWhenTimeRuns(audio, entry.sfxName, position));
        }
    }

    private IEnumerator PlayWhenTimeRuns(AudioManager audio, string sound, Vector3 position)
    {
        while (Time.IsPaused)
        {
            yield return null;
        }

        audio.PlaySFXAtPosition(sound, position);
    }

    private SceneObject Make(string name, Template template)
    {
        SceneObject instance = World.Copy(template, Transform);
        instance.SetActive(false);
        instance.Name = name + "_Pooled";
        // Only an emitter without an effect of its own takes the pool's name; one that the
        // template has set stays.
        if (instance.Get<EffectEmitter>() is { Effect.Length: 0 } emitter)
        {
            emitter.Effect = name;
        }

        instance.Get<PooledHitEffect>()?.Initialize(this);
        return instance;
    }
}
