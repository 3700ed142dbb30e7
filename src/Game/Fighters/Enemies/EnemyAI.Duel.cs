using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Fighters.Enemies;

/// <content>One against one, among friends: he stays near, slips past blows, and nobody is hurt.</content>
public partial class EnemyAI
{
    private const float DuelMetres = 2.5f, DuelMarginMetres = 0.5f, DuelStepDegrees = 28f;
    private const float DuelMetresPerSecond = 1.5f, DuelResolveSeconds = 1.5f;

    private float _duelBlockChance;
    private float _duelDodgeChance;
    private float _duelCounterChance;
    private double _nextDuelStep;
    private double _resolvedUntil;
    private bool _isAlone;

    /// <summary>Nobody else is meant, and nobody else may help.</summary>
    public bool IsInDuel { get; private set; }

    /// <summary>Has asked for the player alone: his friends look on.</summary>
    public bool IsOneToOne => IsInDuel || _isAlone;

    private protected override bool SlipsPast => IsInDuel;

    /// <summary>Whether he strikes back just now: whoever only hammers on him doesn't stop that.</summary>
    private bool IsResolved => IsInDuel && Time.Now < _resolvedUntil && (CurrentState is State.Approaching or State.Attacking);

    private float BlockChance => IsInDuel ? _duelBlockChance : _archetype?.BlockChance ?? Difficulty?.BlockChance ?? 0.5f;

    private float DodgeChance => IsInDuel ? _duelDodgeChance : _archetype?.DodgeChance ?? Difficulty?.DodgeChance ?? 0.3f;

    /// <summary>From now on he fights a friendly match; that lasts as long as he does.</summary>
    /// <param name="poiseHits">After so many blows in a row he slips out.</param>
    /// <param name="poiseCooldown">Least seconds between two times that he does.</param>
    public void EnableDuelMode(float blockChance, float dodgeChance, float counterChance, int poiseHits, float poiseCooldown)
    {
        IsInDuel = true;
        (_duelBlockChance, _duelDodgeChance, _duelCounterChance) = (Maths.Clamp01(blockChance), Maths.Clamp01(dodgeChance), Maths.Clamp01(counterChance));
        (poiseThreshold, poiseBreakChance, poiseBreakCooldown) = (Math.Max(1, poiseHits), 1f, MathF.Max(0f, poiseCooldown));
    }

    /// <summary>From now on he wants nobody but the player, in earnest.</summary>
    public void FightAlone() => _isAlone = true;

    /// <summary>Within two steps of the other, now to one side, now to the other.</summary>
    private void KeepDuelDistance(Vector3 foe)
    {
        Vector3 way = Maths.Level(Transform.Position - foe);
        float distance = way.Length();
        if (Time.Now < _nextDuelStep && MathF.Abs(distance - DuelMetres) < DuelMarginMetres)
        {
            return;
        }

        _nextDuelStep = Time.Now + Host.Chance.Between(0.7f, 1.8f);
        float side = Host.Chance.WholeThrough(-1, 1) * DuelStepDegrees;
        Vector3 place = foe + Vector3.Transform(distance < 0.01f ? -Transform.Forward : way / distance, Maths.Turn(side)) * DuelMetres;
        GoTo(place, distance > DuelMetres * 2f ? MoveSpeed : DuelMetresPerSecond);
    }
}
