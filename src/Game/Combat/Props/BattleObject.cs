/*
 * Takes blows through TakeDamage, loses health and is hidden, not destroyed, when that runs out.
 * The start of combat loosens its body; the end of combat shows it again, holds the body still and
 * puts it back where OnStart found it. Handlers stay subscribed from OnStart to OnDestroy, because
 * a broken, inactive object must still hear that the fight is over.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Combat.Props;

/// <summary>
/// A thing that stands about where people fight: loose while they do, broken by blows, and back in its place when it is quiet again.
/// </summary>
public sealed class BattleObject : Component, IDamageable
{
    private const float ReturnAgain = 1f, Room = 0.6f;

    /// <summary>Whether blows move it and break it.</summary>
    public bool canDestroy;

    /// <summary>What is seen of it when it breaks.</summary>
    public Template? destroyableObjects;
    public float health = 30f;
    public string hitSound = "";
    public string brokenSound = "";

    [Inject] private ICombatModeService _fights = null!;
    [Inject] private AudioManager _audio = null!;

    private Body? _body;
    private Vector3 _initialPosition;
    private Quaternion _initialRotation;

    public bool IsKnockedDown => false;

    /// <summary>
    /// Sound and push come before TakeHit, which may break and hide the object. False means that
    /// the blow had no effect here.
    /// </summary>
    public bool TakeDamage(HitData hit)
    {
        if (!canDestroy || !Object.IsActive)
        {
            return false;
        }

        Sound(hitSound);
        if (_body != null)
        {
            _body.IsKinematic = false;
            _body.Push(hit.KnockbackForce);
        }

        TakeHit(hit);
        return true;
    }

    /// <summary>
    /// Only lowers health, without sound or push. With 30 health, blows of 12 leave 18, then 6, and
    /// the third breaks it.
    /// </summary>
    public void TakeHit(HitData hit)
    {
        if (!canDestroy || !Object.IsActive)
        {
            return;
        }

        health -= hit.DamageAmount;
        if (health <= 0f)
        {
            Break();
        }
    }

    public void ApplyKnockdown(HitData hit, bool isKnockdownAttack, float knockdownDuration) { }

    public void ApplyStun(float duration) { }

    public void ReleaseStun() { }

    protected override void OnStart()
    {
        _body = Get<Body>();
        (_initialPosition, _initialRotation) = (Transform.Position, Transform.Rotation);
        _fights.OnCombatEnabled += EnterBattleState;
        _fights.OnCombatDisabled += BackToOriginalPosition;
        // If the fight began before this started, its event has already passed, so the state is
        // entered by hand.
        if (_fights.IsCombatModeEnabled)
        {
            EnterBattleState();
        }
    }

    protected override void OnDestroy()
    {
        _fights.OnCombatEnabled -= EnterBattleState;
        _fights.OnCombatDisabled -= BackToOriginalPosition;
    }

    private void EnterBattleState() => _body?.Loosen();

    private void BackToOriginalPosition()
    {
        // The delayed retry below also lands here. It is tied to the debris queue and not to this
        // object, so by then this may be destroyed or a new fight may be on.
        if (IsDestroyed || _fights.IsCombatModeEnabled)
        {
            return;
        }

        // The sphere's centre lies as high as its radius, so it reaches from the original position
        // to 1.2 above it.
        if (Host.Physics.TouchesSphere(_initialPosition + Vector3.UnitY * Room, Room, Layers.Fighters))
        {
            // Nobody is to find himself inside a crate.
            Host.Routines.After(DebrisSpawnQueue.Of(World), ReturnAgain, BackToOriginalPosition);
            return;
        }

        Object.SetActive(true);
        if (_body != null)
        {
            // Speed left from the last blow is cleared before the body is held still.
            _body.Velocity = _body.AngularVelocity = Vector3.Zero;
            _body.IsKinematic = true;
        }

        Transform.Place(_initialPosition, _initialRotation);
    }

    private void Break()
    {
        DebrisSpawnQueue debris = DebrisSpawnQueue.Of(World);
        if (debris.MaySound())
        {
            Sound(brokenSound);
        }

        if (destroyableObjects != null)
        {
            debris.Enqueue(destroyableObjects, Transform.Position, Transform.Rotation);
        }

        Object.SetActive(false);
    }

    private void Sound(string name)
    {
        if (name.Length > 0)
        {
            _audio.PlaySFXAtPosition(name, Transform.Position);
        }
    }
}
