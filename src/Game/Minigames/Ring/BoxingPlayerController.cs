/*
 * Turns keys and screen buttons into orders for the BoxingFighter on the same object. Screen
 * buttons come through Press and Release, and keys are polled in OnFrame, which also moves the
 * fighter, holds him inside a circle and sets his guard. Blows and dodges from a button go out at
 * once, but a block is only remembered until the next frame.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;

namespace Corvane.Game.Minigames.Ring;

/// <summary>The player's hands and feet in the ring, which he can't leave.</summary>
public sealed class BoxingPlayerController : Component
{
    public const string Controls = "Boxing";

    public float ringRadius = 1.85f;
    public Vector3 ringCenter;

    [Inject] private UserInterface _interface = null!;

    private BoxingFighter _fighter = null!;
    private ActionMap _keys = null!;
    private bool _holdsButton;
    /// <summary>
    /// The side for the next tap, 0 for left and 1 for right, as Side counts them. Each kind of
    /// blow alternates by itself, and keys don't change it.
    /// </summary>
    private int _jabSide, _hookSide, _uppercutSide;

    /// <summary>A button on the screen went down. The hands take turns.</summary>
    public void Press(BoxingButton.Act act)
    {
        switch (act)
        {
            case BoxingButton.Act.JabTap:
                _fighter.Jab(_jabSide);
                _jabSide = 1 - _jabSide;
                break;
            case BoxingButton.Act.HookTap:
                _fighter.Hook(_hookSide);
                _hookSide = 1 - _hookSide;
                break;
            case BoxingButton.Act.UppercutTap:
                _fighter.Uppercut(_uppercutSide);
                _uppercutSide = 1 - _uppercutSide;
                break;
            case BoxingButton.Act.DodgeL or BoxingButton.Act.DodgeR:
                _fighter.Dodge(act == BoxingButton.Act.DodgeL ? 0 : 1);
                break;
            case BoxingButton.Act.Block:
                // Only a flag: OnFrame hands it to SetBlock, together with the Guard key.
                _holdsButton = true;
                break;
        }
    }

    /// <summary>
    /// Letting go of any other button leaves the guard up.
    /// </summary>
    public void Release(BoxingButton.Act act) => _holdsButton &= act != BoxingButton.Act.Block;

    protected override void OnWake()
    {
        _fighter = Get<BoxingFighter>()!;
        _keys = _interface.Actions[Controls];
    }

    /// <summary>
    /// Otherwise a block held at this moment would still be up when the component is enabled again.
    /// </summary>
    protected override void OnDisable() => _holdsButton = false;

    protected override void OnFrame()
    {
        // While down or paused, keys, movement, the ring's edge and the guard are all left alone.
        if (_fighter.IsDown || Time.IsPaused)
        {
            return;
        }

        Vector2 move = _keys["Move"].Value;
        if (Side("JabLeft", "JabRight") is >= 0 and var jab)
        {
            _fighter.Jab(jab);
        }

        if (Side("HookLeft", "HookRight") is >= 0 and var hook)
        {
            _fighter.Hook(hook);
        }

        if (Side("UppercutLeft", "UppercutRight") is >= 0 and var uppercut)
        {
            _fighter.Uppercut(uppercut);
        }

        if (Side("DodgeLeft", "DodgeRight") is >= 0 and var dodge)
        {
            _fighter.Dodge(dodge);
        }

        _fighter.MoveAndFace(new Vector3(move.X, 0f, move.Y), Time.FrameTime);
        // Checked after the move, so a step over the edge is undone in the same frame. At 2.5 from
        // the middle and a radius of 1.85 he is put back at 1.85 in the same direction, with his
        // own height kept.
        Vector3 fromMiddle = Maths.Level(Transform.Position - ringCenter);
        if (fromMiddle.Length() > ringRadius)
        {
            Transform.Position = ringCenter + Maths.Normalize(fromMiddle) * ringRadius + Vector3.UnitY * (Transform.Position.Y - ringCenter.Y);
        }

        _fighter.SetBlock(_holdsButton || _keys["Guard"].IsDown);
    }

    /// <summary>Which of two keys has just been pressed; -1 for neither.</summary>
    private int Side(string left, string right) => _keys[left].WasPressed ? 0 : _keys[right].WasPressed ? 1 : -1;
}
