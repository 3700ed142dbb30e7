namespace Corvane.Engine.Sound;

/// <summary>How far a clip's samples are.</summary>
public enum SampleState
{
    Unloaded,
    Loading,
    Loaded,
    Failed,
}
