namespace Corvane.Game.Save;

/// <summary>What the cloud holds of a slot: its file, and when that was saved.</summary>
public readonly record struct CloudSlotInfo(bool Exists, byte[] Data, string SaveTimestamp);
