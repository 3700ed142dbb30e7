using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Core;
using Corvane.Game.Talk.Staging;
using Corvane.Game.Tests.Quests;

namespace Corvane.Game.Tests.Talk;

/// <summary>Talks between walls.</summary>
[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class TightRoomTests
{
    [Fact]
    public void Nobody_sits_with_his_back_in_the_wall_behind_the_till()
    {
        using var wanderer = new FollowedKite();
        wanderer.Quests.ClearAllQuests();
        wanderer.Quests.StartQuest("M06");
        Array.ForEach(["joko", "intan", "lunch"], (string step) => wanderer.Quests.SetObjectiveCompleted("M06", step));
        Assert.True(wanderer.Go(() => wanderer.Game.The<TalkStage>().IsOn, 400.0), "he doesn't get to Koko Halim");
        wanderer.Game.Seconds(0.5);
        Transform player = wanderer.Player.Transform;
        Vector3 neck = wanderer.Player.Animator!.Playback!.SocketOf(Bone.Neck).Transform.Position;
        Assert.False(wanderer.Host.Physics.Ray(neck, -player.Forward, 0.5f, Layers.Closed, out _), $"he sits at {player.Position}, with a wall right behind him");
    }
}
