using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Combat.Attacks;

/// <summary>Everybody who fights: a style, attacks that lead into each other, and whom they are meant for.</summary>
public abstract partial class CharacterCombat : Component
{
    /// <summary>How long an attack waits for a press before it goes on to its end.</summary>
    private const float PlayerInputWait = 0.15f, OthersInputWait = 0.05f;

    private const float ComboFade = 0.08f, OpenerFade = 0.08f, SpecificFade = 0.1f;

    public bool debugCombat;

    [Authored] private CombatStance? _currentStance = null;

    /// <summary>Hands and feet are found by themselves; weapons join when they are drawn.</summary>
    [NotAuthored] public List<Hitbox> AllHitboxes = [];

    public float BaseAttackRange = 0.15f;
    public int BaseAttackDamage = 20;
    [LayerMask] public int HittableLayers = Layers.Fighters;
    [LayerMask] public int HurtboxLayer = Layers.Fighters | (1 << Layers.Prop);
