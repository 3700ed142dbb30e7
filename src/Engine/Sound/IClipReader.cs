namespace Corvane.Engine.Sound;

/// <summary>Gives one voice its samples, on the thread that mixes.</summary>
internal interface IClipReader
{
    /// <summary>
    /// Writes stereo frames from a place in the clip on; past the end the clip begins again or is silent.
    /// False when the samples aren't there yet: the voice waits.
    /// </summary>
    bool Read(long frame, Span<float> stereo, bool loop);

    /// <summary>Reads ahead on a thread that may wait for files.</summary>
    void ReadAhead(int frames);

    /// <summary>Says that nobody listens any more, without waiting for anything.</summary>
    void Close();

    void Release();
}
