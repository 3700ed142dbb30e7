using Corvane.Engine;
using Corvane.Engine.Interface;

namespace Corvane.Game.Minigames.Ring;

/// <summary>What the keys do in the ring, to press on the screen.</summary>
public sealed class BoxingButton : Component, IPointerDown, IPointerUp
{
    public Act action;

    private BoxingArenaController? _arena;

    public enum Act
    {
        JabTap = 0,
        HookTap = 1,
        DodgeL = 2,
        DodgeR = 3,
        Block = 4,
        Back = 9,
        UppercutTap = 10,
    }

    private BoxingArenaController? Arena => _arena.IsAlive() ? _arena : _arena = World.Find<BoxingArenaController>();

    /// <summary>Before the bell and after it nobody strikes; whoever lets go of his guard may do so at any time.</summary>
    public void OnPointerDown(PointerEvent pointer)
    {
        if (action == Act.Back)
        {
            Arena?.Leave();
        }
        else if (Arena is { IsRoundActive: true } arena)
        {
            arena.PlayerController?.Press(action);
        }
    }

    public void OnPointerUp(PointerEvent pointer) => Arena?.PlayerController?.Release(action);
}
