using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Core;

namespace Corvane.Game.Player;

/// <summary>
/// What the player's hands ask for. The controls write it before anybody steps; whoever acts on a request clears it.
/// </summary>
[StepOrder(Frame = -100)]
public sealed class PlayerInputs : Component
{
    /// <summary>Sideways and forward, never longer than 1.</summary>
    public Vector2 move;

    /// <summary>Degrees from the mouse, degrees a second otherwise; y above 0 looks down.</summary>
    public Vector2 look;

    public bool jump;
    public bool sprint;
    public bool fire;
    public bool specialAttack;
    public bool combatToggle;
    public bool dodge;
    public bool guard;
    public bool interact;
    public bool map;

    /// <summary>Half a stick walks, instead of running like a full one.</summary>
    public bool analogMovement = true;
    public bool mobileAnalogMovement = true;
    public bool cursorInputForLook = true;
    public bool useMobileInput;
    public bool disableLookOnMobile = true;

    [Inject] private UserInterface _interface = null!;
    [Inject] private GameManager _game = null!;

    public bool IsMouse => _interface.Actions.Scheme != InputScheme.Gamepad;

    /// <summary>Whether he does anything at all, with keys, stick or mouse; so many degrees a second may tremble.</summary>
    public bool IsStirring(float trembles)
    {
        float turns = look.Length() / (IsMouse ? MathF.Max(Time.FrameTime, 0.001f) : 1f);
        return move != Vector2.Zero || turns > trembles || fire || specialAttack || dodge || guard || _interface.Actions[Actions.Player]["Interact"].WasPressed || _interface.Actions[Actions.Player]["Jump"].WasPressed;
    }

    protected override void OnFrame()
    {
        if (useMobileInput)
        {
            return;
        }

        if (_game.IsLoading)
        {
            // Nobody sees him behind the loading screen: he stays where he arrives.
            move = look = Vector2.Zero;
            jump = fire = specialAttack = dodge = guard = map = false;
            return;
        }

        ActionMap actions = _interface.Actions[Actions.Player];
        move = actions["Move"].Value;
        if (cursorInputForLook)
        {
            look = actions["Look"].Value;
        }

        jump |= actions["Jump"].WasPressed;
        fire |= actions["Fire"].WasPressed;
        specialAttack |= actions["SpecialAttack"].WasPressed;
        dodge |= actions["Dodge"].WasPressed;
        guard = actions["Guard"].IsDown;
        map = actions["Map"].WasPressed;
    }
}
