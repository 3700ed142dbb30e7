using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Things;

namespace Corvane.Game.Fighters.Bosses.Habits;

/// <summary>Bondan's ticket stays on the forehead where he has stuck it, until the fight is over.</summary>
public sealed class StampsForeheads : LeaderHabit
{
    /// <summary>The blow that leaves it there.</summary>
    [MustBeSet] public Attack? stamp;
    public string thing = "ticket";

    [Inject] private CombatModeRegistry _fights = null!;

    private SceneObject? _ticket;

    internal override void OnLanded(Attack blow)
    {
        if (blow == stamp && !_ticket.IsAlive() && Boss.ComboTarget?.Object.Get<ClipPlayer>() is { } stamped)
        {
            _ticket = OnForehead.Stick(stamped, thing);
        }
    }

    protected override void OnFrame()
    {
        if (_ticket.IsAlive() && !_fights.IsCombatModeEnabled)
        {
            _ticket.Destroy();
        }
    }

    protected override void OnDestroy()
    {
        if (_ticket.IsAlive())
        {
            _ticket.Destroy();
        }
    }
}
