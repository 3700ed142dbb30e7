namespace Corvane.Engine.Interface;

/// <summary>What a control is like just now. The frame around the focus comes on top of any of these.</summary>
public enum ControlState
{
    Normal,
    Hover,
    Pressed,
    Chosen,
    Disabled,
    Locked,
    New,
}
