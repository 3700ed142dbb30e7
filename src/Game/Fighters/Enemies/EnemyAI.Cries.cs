using Corvane.Game.Characters;
using Corvane.Game.Combat.Blows;

namespace Corvane.Game.Fighters.Enemies;

/// <content>What one hears of him when a blow lands.</content>
public partial class EnemyAI
{
    /// <summary>First the blow, then the voice.</summary>
    private const double CryDelay = 0.05;

    /// <summary>Strong blows always make him cry out, others now and then, leaders more often.</summary>
    private const float CryShare = 0.33f, LeadersCryShare = 0.5f;

    private double _criesAt = double.PositiveInfinity;

    private protected override string PersonId => characterData?.characterId ?? "";

    private void Feel(HitPower power)
    {
        if (power == HitPower.Strong || Host.Sound.Chance.Happens(rank >= EnemyRank.Elite ? LeadersCryShare : CryShare))
        {
            _criesAt = Time.RealNow + CryDelay;
        }
    }

    private void CryOut()
    {
        if (Time.RealNow >= _criesAt)
        {
            _criesAt = double.PositiveInfinity;
            Cry();
        }
    }

    private protected virtual void Cry() => _audio.PlaySFXAtPosition(Voice.hurt, Transform.Position, Transform);
}
