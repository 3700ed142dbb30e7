using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Quests.World;

/// <summary>What somebody sits on: where he makes way for the view, no empty stool is left standing in it.</summary>
public sealed class OwnSeat : Component
{
    private PersonFigure? _sitter;
    private MeshRenderer? _seat;

    protected override void OnWake() => (_sitter, _seat) = (GetAbove<PersonFigure>(true), Get<MeshRenderer>());

    protected override void OnLateFrame()
    {
        bool isSeen = _sitter is not { IsDestroyed: false, Gone: > 0.5f };
        if (_seat != null && _seat.Enabled != isSeen)
        {
            _seat.Enabled = isSeen;
        }
    }
}
