/*
 * Gives an enemy what his archetype names to hold, swing or wear, and adds hitboxes for the weapon
 * blows of his stance. TakeThings keeps an order: the chain must exist before the tips, because
 * AddTip hands _chain to the sampler. After a throw OnThrown hides the held thing and sets
 * _owesFetch; ShowWhatIsDue then plays the fetch, and its alarm calls TakeInHand at the moment of
 * taking.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.ChainWeapon;
using Corvane.Game.Things;

namespace Corvane.Game.Fighters.Enemies;

/// <content>What he throws, swings, and hides behind.</content>
public partial class EnemyAI
{
    private const float TipHeight = 1.15f, TipOverlap = 0.3f, LidSize = 2.1f, ChainThickness = 0.03f;

    [Inject] private HandThings _things = null!;

    private HeldThing? _held;
    private SceneObject? _worn;
    private SwungChain? _chain;
    private bool _owesFetch;

    protected override void OnThrown(Attack attack)
    {
        // The next one that he takes looks the same.
        _held?.Object.SetActive(false);
        _owesFetch = true;
    }

    private void TakeThings()
    {
        TakeInHand();
        if (_archetype is { Swings.Length: > 0 } && _animationPlayer != null && _things.Has(_archetype.Swings))
        {
            _chain = SwungChain.Give(_animationPlayer, _things.MeshOf(_archetype.Swings));
            _chain.Object.Add<RopeLifecycleController>();
        }

        if (_archetype is { Wears.Length: > 0 } && _animationPlayer != null && _things.Has(_archetype.Wears))
        {
            _worn = World.Create(_archetype.Wears, _animationPlayer.SocketOf(Bone.LeftLowerArm).Transform);
            _worn.Layer = Object.Layer;
            _worn.Transform.LocalPosition = new Vector3(-0.12f, 0f, 0.06f);
            _worn.Transform.LocalScale = new Vector3(LidSize);
            _worn.Add<MeshRenderer>().Meshes = [_things.MeshOf(_archetype.Wears)];
        }

        foreach (Attack attack in CurrentStance?.EnemyAttacks ?? [])
        {
            foreach (HitboxId id in attack.ActiveHitboxes)
            {
                AddTip(id, attack.ContactDistance);
            }
        }
    }

    /// <summary>What he held goes with him: nothing hangs in the air where he lay.</summary>
    private void LoseThings()
    {
        _held?.Object.SetActive(false);
        _worn?.SetActive(false);
        _chain?.Object.SetActive(false);
    }

    private void TakeInHand()
    {
        if (_archetype is { Holds.Length: > 0 } && _animationPlayer != null)
        {
            // Made only once: after a throw the same object is shown again, so calling this
            // repeatedly adds no second one.
            _held ??= HeldThing.Give(_animationPlayer, _archetype.Holds);
            _held?.Object.SetActive(true);
        }
    }

    /// <summary>Things strike where they pass, as far ahead of him as the blow reaches.</summary>
    private void AddTip(HitboxId id, float reach)
    {
        // One tip for each kind of weapon hitbox, so the first attack in the stance that uses an
        // id settles its reach for later ones.
        if (id is not (HitboxId.Weapon or HitboxId.OffHandWeapon or HitboxId.Chain) || AllHitboxes.Exists(hitbox => hitbox.Identity == id))
        {
            return;
        }

        Hitbox tip = World.Create("Tip", Transform).Add<Hitbox>();
        // A reach of 1.6 puts the tip 1.3 ahead; a reach of 0.5 would give 0.2 and is raised to
        // 0.3. A chain's tip stays at his own place, since its reach goes to the sampler below.
        tip.Transform.LocalPosition = new Vector3(0f, TipHeight, id == HitboxId.Chain ? 0f : MathF.Max(0.3f, reach - TipOverlap));
        tip.Identity = id;
        if (id == HitboxId.Chain)
        {
            ChainHitboxSampler chain = tip.Object.Add<ChainHitboxSampler>();
            (chain.Rope, chain.SampleRadius) = (_chain, ChainThickness);
            chain.Configure(reach, 4, 3);
        }

        AllHitboxes.Add(tip);
    }
}
