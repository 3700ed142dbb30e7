using Corvane.Engine.Content;

namespace Corvane.Game.Fighters.Dungeons;

/// <summary>A fight from room to room: it begins in one, and goes on in others drawn from the pool until enough are cleared.</summary>
public sealed class DungeonSO : Asset
{
    [MustBeSet] public RewardData? rewardData;
    [MustBeSet] public RoomData? startingRoom;
    public RoomData?[] roomPool = [];
    [AtLeast(1)] public int totalRoomsToComplete = 3;
}
