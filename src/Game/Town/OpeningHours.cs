namespace Corvane.Game.Town;

/// <summary>From when to when a shop is open, in hours of the day. The same hour twice means always.</summary>
public readonly record struct OpeningHours(float Opens, float Closes)
{
    public bool IsOpenAt(float hour) => Opens == Closes || (Opens < Closes ? hour >= Opens && hour < Closes : hour >= Opens || hour < Closes);

    public override string ToString() => $"{Opens:00}:00–{Closes:00}:00";
}
