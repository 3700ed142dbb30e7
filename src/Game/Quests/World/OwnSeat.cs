using Corvane.Engine;

namespace Corvane.Game.Quests.World;

/// <summary>What somebody brings to sit on: in a talk he keeps it. Like all that belongs to him it makes way for the view together with him.</summary>
public sealed class OwnSeat : Component;
