using System.Globalization;
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Feel;

namespace Corvane.Game.Fighters.Bosses.Habits;

/// <summary>
/// Kevin names the price before he throws. It stands where the goods will land, and is what they will cost. His stock is small, and
/// whoever stays on his feet buys him out.
/// </summary>
public sealed class CallsPrices : LeaderHabit
{
    private const float Size = 1.1f, FarthestAround = 2.2f, BeforeHim = 0.75f, AboveGround = 0.35f;

    private static readonly Color s_price = new(1f, 0.83f, 0.25f, 1f);

    private const int Stock = 12, FewLeft = 3;
    private const string StockId = "Stock";

    [Inject] private CameraShakeDriver _feel = null!;

    private BossPatternController? _goods;
    private bool _isEmpty;

    internal override int Spent { get; set; }

    internal override void OnBlow(Attack blow)
    {
        if (!blow.IsRangedProjectile || Boss.CombatTarget is not { } customer)
        {
            return;
        }

        Spent = blow.RadialProjectileCount < 2 ? Spent + 1 : Stock;
        if (Stock - Spent == FewLeft)
        {
            Boss.Tell("few");
        }

        string price = MathF.Round(Boss.PriceOf(blow)).ToString(CultureInfo.InvariantCulture);
        if (blow.RadialProjectileCount < 2)
        {
            Vector3 ahead = Maths.Normalize(Maths.Level(Boss.Transform.Position - customer.Position)) * BeforeHim;

            // Not behind the customer's back, as he sees himself.
            Vector3 aside = Vector3.Cross(Vector3.UnitY, ahead);
            _feel.ShowText(price, customer.Position + ahead + aside + Vector3.UnitY * AboveGround, s_price, Size);
            return;
        }

        // Everything must go, to all sides.
        foreach (float side in (ReadOnlySpan<float>)[-70f, 0f, 70f])
        {
            Vector3 way = Vector3.Transform(Maths.Normalize(Maths.Level(customer.Position - Boss.Transform.Position)), Maths.Turn(side));
            _feel.ShowText(price, Boss.Transform.Position + way * FarthestAround, s_price, Size);
        }
    }

    protected override void OnWake()
    {
        base.OnWake();
        _goods = Get<BossPatternController>();
    }

    protected override void OnFrame()
    {
        if (Spent < Stock || _goods is not { } goods)
        {
            return;
        }

        if (goods.GetCooldownRemaining(StockId) <= 0f)
        {
            goods.TriggerCooldown(StockId, float.MaxValue);
        }

        if (!_isEmpty && Boss.CanPerformCombatActions() && !Boss.IsBusyAttacking)
        {
            _isEmpty = true;
            Boss.Tell("empty");
        }
    }
}
