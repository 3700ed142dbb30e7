using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Fighters.Allies;

/// <content>The best of the friends fight like leaders: they see a blow at the last moment, and strike back at once.</content>
public sealed partial class AllyAI
{
    /// <summary>Fights like one, whoever he is.</summary>
    [Authored] private bool _bossTierAlly = false;
    [Authored] private float _bossBlockChance = 0.55f;
    [Authored] private float _bossDodgeChance = 0.35f;

    /// <summary>Least seconds between two guards.</summary>
    [Authored] private float _bossBlockCooldown = 1.5f;
    [Authored] private float _bossCounterChance = 0.4f;

    /// <summary>How often he slips past his opponent instead of away from him.</summary>
    [Authored] private float _bossForwardDodgeChance = 0.45f;

    private double _nextBlockAllowedTime;

    public bool IsMaster => _bossTierAlly || characterData is { characterTier: >= CharacterTier.SuperRare };

    private bool CanBlockAgain => Time.Now >= _nextBlockAllowedTime;

    private float FullHealth =>
        characterData == null ? 100f : IsMaster ? characterData.HealthAt(characterData.initialVitality) * characterData.RankMultiplier : characterData.baseHealth;

    private protected override void OnDefended(FighterState by, Transform? attacker)
    {
        if (IsMaster && Host.Chance.Happens(_bossCounterChance))
        {
            _attackRequestTimer = _attackCooldownTimer = 0f;
        }
    }

    /// <summary>The blow is about to land, and he still turns it aside.</summary>
    private bool SeesItInTime(in HitData hit)
    {
        if (!IsMaster || hit.Attacker is not { } attacker || hit.IsUnblockable || Body.State is not (FighterState.Free or FighterState.Attacking))
        {
            return false;
        }

        if (CanBlockAgain && Host.Chance.Happens(_bossBlockChance))
        {
            Block(attacker);
            ShowBlocked(hit);
        }
        else if (Host.Chance.Happens(_bossDodgeChance))
        {
            System.Numerics.Vector3 way = attacker.Position - Transform.Position;
            if (Host.Chance.Happens(_bossForwardDodgeChance))
            {
                DodgePast(attacker, way);
            }
            else
            {
                Dodge(-way, escapeDodgeDistance, attacker);
            }
        }

        return Body.State is FighterState.Guarding or FighterState.Dodging;
    }
}
