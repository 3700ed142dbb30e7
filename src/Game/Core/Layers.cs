using Corvane.Engine.Content;

namespace Corvane.Game.Core;

/// <summary>What stands on which of the 32 layers.</summary>
[LayerNames]
public static class Layers
{
    /// <summary>Ground, floors, stairs, ramps.</summary>
    public const int Default = 0;

    public const int Player = 6;
    public const int Ally = 7;
    public const int Enemy = 8;

    /// <summary>People who are escorted or defended.</summary>
    public const int Protected = 9;

    /// <summary>Loose and breakable things, parked vehicles.</summary>
    public const int Prop = 10;

    /// <summary>Volumes, also those of people to talk to.</summary>
    public const int Trigger = 11;

    /// <summary>Walls, fences, street furniture.</summary>
    public const int Obstacle = 12;

    /// <summary>Treads of stairs: people walk on the slope under them, only feet look for them.</summary>
    public const int Steps = 15;

    /// <summary>Pedestrians, who have no colliders.</summary>
    public const int Crowd = 16;

    public const int Road = 17;

    /// <summary>Hedges, railings and what lies above low walls: people look over them, but nobody climbs them.</summary>
    public const int Fence = 18;

    /// <summary>Carts, trees, poles and parked cars: the camera stands behind them, since the picture leaves out what hides the player.</summary>
    public const int Furniture = 19;

    /// <summary>Open shop fronts: one sees through them, but neither people nor the camera go in.</summary>
    public const int Front = 20;

    /// <summary>Where the camera doesn't follow from outside: over a stage one sees planks instead of whoever stands before it.</summary>
    public const int Lens = 21;

    /// <summary>What stops somebody who walks.</summary>
    public const int Walkable = Closed | Fighters | (1 << Prop);

    public const int Fighters = (1 << Player) | (1 << Ally) | (1 << Enemy) | (1 << Protected);

    /// <summary>What feet stand on.</summary>
    public const int Ground = (1 << Default) | (1 << Prop) | (1 << Obstacle) | (1 << Furniture);

    /// <summary>What stops the camera.</summary>
    public const int Walls = (1 << Default) | (1 << Obstacle) | (1 << Front);

    /// <summary>What hides people.</summary>
    public const int Cover = (1 << Default) | (1 << Obstacle) | (1 << Furniture);

    /// <summary>What is ground or stands in everybody's way for good.</summary>
    public const int Closed = Cover | (1 << Fence) | (1 << Front);
}
