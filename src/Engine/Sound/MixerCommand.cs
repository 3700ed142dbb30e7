namespace Corvane.Engine.Sound;

/// <summary>One line of the queue between the game and the mixing thread.</summary>
internal struct MixerCommand(MixerOrder order, SoundChannel? channel)
{
    public MixerOrder Order = order;
    public SoundChannel? Channel = channel;
    public Voice? Voice;
    public SoundBus Bus;
    public Reverb? Room;
    public bool IsPlaced;
    public float A;
    public float B;
}
