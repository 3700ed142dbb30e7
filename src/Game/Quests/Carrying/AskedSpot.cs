using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Game.Interaction;

namespace Corvane.Game.Quests.Carrying;

/// <summary>Somebody whom the interact key asks in a game with several people.</summary>
public sealed class AskedSpot : Interactable
{
    private const float RightBefore = 0.9f, StraightAhead = 40f;

    private string _prompt = "";

    /// <summary>What happens then.</summary>
    [NotAuthored]
    public Action? Asked { get; set; }

    /// <summary>Before then he has nothing to say.</summary>
    internal double OpensAt { get; set; }

    /// <summary>Whether he is asked before others who stand as near.</summary>
    internal bool IsUrgent { get; set; }

    /// <summary>Whether somebody else is looked for: then only whoever stands beside this one means him.</summary>
    internal bool IsAside { get; set; }

    /// <summary>Whether only whoever stands right before him means him, because nobody thinks of it before he sees it.</summary>
    internal bool IsFarFetched { get; set; }

    /// <summary>Whether one needn't get off for him.</summary>
    internal bool IsForRiders { get; set; }

    internal override bool ComesFirst => IsUrgent;

    internal override bool IsPerson => true;

    internal override bool TakesPartInStep => IsUrgent;

    internal override float SignHeight => OverHeads;

    private bool IsNearEnough => !(IsAside || IsFarFetched) || Player is not { } player || (Maths.Level(LookedAt - player.Transform.Position) is var way
        && (IsFarFetched ? way.Length() < RightBefore && Maths.Angle(Maths.Level(player.Transform.Forward), way) < StraightAhead : way.Length() < PlacesInReach.WithinReach));

    protected override bool ServesRiders => IsForRiders;

    /// <summary>What the key would do; without it nothing is offered.</summary>
    internal void Offer(string prompt)
    {
        if (prompt != _prompt)
        {
            _prompt = prompt;
            if (prompt.Length > 0)
            {
                objName = prompt;
                ShowPrompt();
            }
        }
    }

    protected override bool IsOpen() => _prompt.Length > 0 && IsNearEnough && base.IsOpen();

    protected override bool Act()
    {
        Asked?.Invoke();
        return true;
    }
}
