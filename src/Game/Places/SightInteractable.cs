using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Interaction;
using Corvane.Game.Talk;

namespace Corvane.Game.Places;

/// <summary>Something in a room that looks as if one could do something with it: the player says why he doesn't.</summary>
public sealed class SightInteractable : Interactable
{
    /// <summary>Where all of them have their words, by what the room's plan calls them.</summary>
    private const string Sights = "sights";

    /// <summary>From where one stands to what one looks at, and how far aside a picture or a row of machines is still looked at.</summary>
    internal const float ToSight = 0.9f;
    private const float HalfSight = 0.5f;

    public string what = "";

    [Inject] private Talks _talks = null!;

    internal override Vector3 LookedAt => Transform.Position + Transform.Forward * ToSight;

    internal override Vector3 MeantAt => NearestAlong(LookedAt, HalfSight);

    /// <summary>He says it himself, and looks at it already.</summary>
    internal override Vector3? AnswersFrom => null;

    internal override bool ComesLast => true;

    internal override bool IsPastime => true;

    internal override bool HasFront => true;

    /// <summary>Whether there is anything to say about it.</summary>
    internal static bool Has(Talks talks, string what) => talks.LinesOf(Sights, what).Any();

    /// <summary>Nobody says anything about what stands beside the picture.</summary>
    protected override bool IsOpen() => !IsAtPlayersBack && IsBeforeEyes && base.IsOpen();

    protected override bool Act() => _talks.Say(Sights, what);
}
