namespace Corvane.Engine.Sound;

/// <summary>Sounds that are turned up and down together.</summary>
public enum SoundBus
{
    Sfx,
    Music,
    /// <summary>On no bus: whoever plays it sees to the settings.</summary>
    None,
    /// <summary>Who talks to the player: everything else gives way.</summary>
    Talk,
}
