using Corvane.Engine.Physics;
using Corvane.Engine.Sound;

namespace Corvane.Game.Player;

/// <summary>How steps sound on one kind of ground.</summary>
public readonly record struct StepSounds(GroundKind ground, List<SoundClip> clips);
