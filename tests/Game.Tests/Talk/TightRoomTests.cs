/*
 * Plays two talks in cramped places to the point where the player stands or sits in them, then
 * checks his pose in the world and in the picture. Each test has its own FollowedKite, drives it
 * with Go until the talk is on, and lets half a second pass before it measures. The measuring is
 * done on the sockets of the player's animated bones.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Interface;
using Corvane.Game.Core;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Staging;
using Corvane.Game.Tests.Quests;

namespace Corvane.Game.Tests.Talk;

/// <summary>Talks where there is little room.</summary>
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
        // The ray starts at his neck and goes 0.5 backwards, against his forward direction; a hit
        // on a closed layer fails the test.
        Assert.False(wanderer.Host.Physics.Ray(neck, -player.Forward, 0.5f, Layers.Closed, out _), $"he sits at {player.Position}, with a wall right behind him");
    }

    [Fact]
    public void No_back_without_a_head_stands_before_whoever_waits_for_an_answer()
    {
        using var wanderer = new FollowedKite(tellsStory: true);
        Assert.True(wanderer.Go(() => wanderer.Host.World.Find<DialogueScreen>()?.IsWaitingChoice == true, 200.0), "Bu Tini doesn't ask him");
        wanderer.Game.Seconds(0.5);
        var body = wanderer.Player.Animator!.Playback!;
        // Fails in one case: chest in the picture and head outside it. With both outside, nobody
        // looks at a headless back.
        Assert.True(IsInPicture(Bone.Head) || !IsInPicture(Bone.Chest), "the picture's rim takes his head off");

        bool IsInPicture(Bone bone)
        {
            UserInterface user = wanderer.Game.User;
            Vector3 at = user.ToScreen(body.SocketOf(bone).Transform.Position);
            // A point exactly on the rim counts as outside, and so does one whose depth isn't
            // positive, whatever its X and Y are.
            return at.Z > 0f && at.X > 0f && at.Y > 0f && at.X < user.ScreenSize.X && at.Y < user.ScreenSize.Y;
        }
    }
}
