using System.Globalization;
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Feel;

namespace Corvane.Game.Fighters.Bosses.Habits;

/// <summary>Kevin names the price before he throws. It stands where the goods will land, and is what they will cost.</summary>
public sealed class CallsPrices : LeaderHabit
{
    private const float Size = 1.1f, FarthestAround = 2.2f, BeforeHim = 0.75f, AboveGround = 0.35f;

    private static readonly Color s_price = new(1f, 0.83f, 0.25f, 1f);

    [Inject] private CameraShakeDriver _feel = null!;

    internal override void OnBlow(Attack blow)
    {
        if (!blow.IsRangedProjectile || Boss.CombatTarget is not { } customer)
        {
            return;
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
}
