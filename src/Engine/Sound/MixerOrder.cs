namespace Corvane.Engine.Sound;

/// <summary>What the game can ask of the mixing thread.</summary>
internal enum MixerOrder
{
    Start,
    End,
    Stop,
    Pause,
    Resume,
    Gains,
    Pitch,
    Loop,
    Bus,
    Place,
    BusGain,
    Room,
    PauseAll,
}
