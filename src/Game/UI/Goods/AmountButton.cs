using System.Numerics;
using Corvane.Engine.Interface;

namespace Corvane.Game.UI.Goods;

/// <summary>A button for several of something: left and right change how many.</summary>
public sealed class AmountButton : Button
{
    /// <summary>Told by how much.</summary>
    public event Action<int>? Changed;

    protected override bool TakeDirection(Vector2 direction)
    {
        if (direction.X == 0f)
        {
            return false;
        }

        Changed?.Invoke(MathF.Sign(direction.X));
        return true;
    }
}
