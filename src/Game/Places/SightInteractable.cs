using Corvane.Engine;
using Corvane.Game.Interaction;
using Corvane.Game.Talk;

namespace Corvane.Game.Places;

/// <summary>Something in a room that looks as if one could do something with it: the player says why he doesn't.</summary>
public sealed class SightInteractable : Interactable
{
    /// <summary>Where all of them have their words, by what the room's plan calls them.</summary>
    private const string Sights = "sights";

    public string what = "";

    [Inject] private Talks _talks = null!;

    internal override bool ComesLast => true;

    internal override bool IsPastime => true;

    /// <summary>Whether there is anything to say about it.</summary>
    internal static bool Has(Talks talks, string what) => talks.LinesOf(Sights, what).Any();

    protected override bool Act() => _talks.Say(Sights, what);
}
