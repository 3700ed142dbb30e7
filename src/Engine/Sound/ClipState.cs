namespace Corvane.Engine.Sound;

/// <summary>How far a clip's samples are.</summary>
public enum ClipState
{
    Unloaded,
    Loading,
    Loaded,
    Failed,
}
