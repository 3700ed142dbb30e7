namespace Corvane.Engine.Sound;

/// <summary>A clip that begins to play.</summary>
/// <param name="Volume">Its own; the channel's comes on top.</param>
/// <param name="Frame">Where in the clip it begins.</param>
public readonly record struct StartedSound(SoundClip Clip, SoundChannel Channel, float Volume, float Pitch, double Frame);
