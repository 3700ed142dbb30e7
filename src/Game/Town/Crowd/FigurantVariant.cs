using Corvane.Game.Core;

namespace Corvane.Game.Town.Crowd;

/// <summary>One of the town's people, and when and where he is out.</summary>
public sealed class FigurantVariant
{
    /// <summary>Whose model it is.</summary>
    public string person = "";

    /// <summary>Whether he is out only to sell, at a stall.</summary>
    public bool sells;

    /// <summary>Whether he also keeps a shop, when he isn't out for himself.</summary>
    public bool keepsShop;

    /// <summary>A child: it is out only to play.</summary>
    public bool plays;

    /// <summary>Whether he walks as slowly as the years want it.</summary>
    public bool isOld;

    /// <summary>Empty for the whole day.</summary>
    public TimeOfDay[] periods = [];

    /// <summary>The parts of the town he keeps to; empty for all.</summary>
    public string[] places = [];

    public bool IsOutAt(TimeOfDay period) => periods.Length == 0 || Array.IndexOf(periods, period) >= 0;

    public bool IsOut(TimeOfDay period, string place) => IsOutAt(period) && (places.Length == 0 || Array.IndexOf(places, place) >= 0);
}
