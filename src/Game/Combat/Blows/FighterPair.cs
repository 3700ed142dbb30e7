using Corvane.Engine;

namespace Corvane.Game.Combat.Blows;

/// <summary>
/// Two bodies in one move: a finisher, a throw, a grab. As long as it lasts it owns both, and neither can do or suffer
/// anything else. However it ends, it ends for both.
/// </summary>
public sealed class FighterPair
{
    private readonly FighterBody _leader, _victim;

    private FighterPair(FighterBody leader, FighterBody victim) => (_leader, _victim) = (leader, victim);

    public FighterBody Leader => _leader;

    public FighterBody Victim => _victim;

    /// <summary>Whether the move has thrown the victim to the ground. He lies there when it is over.</summary>
    public bool HasFallen { get; set; }

    /// <summary>Raised once, when both are free again.</summary>
    public event Action? Ended;

    public bool IsLedBy(Transform? attacker) => attacker != null && attacker.Root == _leader.Transform.Root;

    /// <returns>Nothing when one of the two can't be had: he lies, or somebody else has him.</returns>
    public static FighterPair? Join(FighterBody leader, FighterBody victim)
    {
        if (leader == victim || leader.IsDown || victim.IsDown || leader.Pair != null || victim.Pair != null)
        {
            return null;
        }

        var pair = new FighterPair(leader, victim);
        leader.Enter(pair);
        victim.Enter(pair);
        return pair;
    }

    /// <summary>The victim is free; the leader still plays his part to its end.</summary>
    public void LetGo() => _victim.Leave(this, false);

    public void End()
    {
        if (_leader.Pair == this)
        {
            _leader.Leave(this, false);
            _victim.Leave(this, HasFallen);
            Ended?.Invoke();
        }
    }
}
