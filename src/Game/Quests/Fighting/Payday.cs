using System.Globalization;
using Corvane.Engine;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Fighting;

/// <summary>
/// A hatch at which blows are paid: for each that the player has taken since it stands there. He queues like everybody, one step
/// with each press. Calls: when=one, two … for each step, paid, and envy.
/// </summary>
public sealed class Payday : StepPart
{
    private const float AboveHatch = 1.7f, Size = 1.2f;

    /// <summary>A queue is a break, too: so much of his health comes back.</summary>
    private const float Rest = 0.5f;
    private const double BetweenSteps = 0.7, BeforeEnvy = 1.8;

    private static readonly Color s_gold = new(1f, 0.83f, 0.25f, 1f);

    /// <summary>How many stand before him, and what a blow is worth. Whoever took none is paid for coming.</summary>
    public int places = 2;
    public int perBlow = 6;

    public string prompt = "WORK_QUEUE";
    public string bell = "BoxingBell";

    [Inject] private MoneyManager _money = null!;
    [Inject] private CameraShakeDriver _feel = null!;
    [Inject] private AudioManager _audio = null!;

    private float _health;
    private int _at;
    private double _steppedAt;

    /// <summary>How many blows he has taken by now.</summary>
    public int Blows { get; private set; }

    internal override bool HasKey => _at <= places;

    internal override bool OnKey()
    {
        if (Time.Now - _steppedAt < BetweenSteps)
        {
            return false;
        }

        _steppedAt = Time.Now;
        if (++_at <= places)
        {
            Say(_at);
            return true;
        }

        int wage = perBlow * Math.Max(1, Blows);
        _feel.ShowText("+" + wage.ToString(CultureInfo.InvariantCulture), Transform.Position + System.Numerics.Vector3.UnitY * AboveHatch, s_gold, Size);
        _audio.PlaySFXAtPosition(bell, Transform.Position);
        if (Player?.Get<PlayerStats>() is { } stats)
        {
            stats.Heal(stats.MaxHealth * Rest, false);
        }

        Say("paid");
        Host.Routines.After(this, (float)BeforeEnvy, () =>
        {
            Say("envy");

            // Paid with the step, so that nobody leaves in between and queues again.
            _money.AddCurrency(CurrencyType.Gold, wage);
            Finish();
        });
        return true;
    }

    protected override void OnStart() => Thing.Offer(prompt);

    protected override void OnFrame()
    {
        base.OnFrame();
        float health = Player?.Stats?.CurrentHealth ?? 0f;
        Blows += Step.IsToCome && health < _health ? 1 : 0;
        _health = health;
    }
}
