using System.Numerics;
using Corvane.Engine.Animation;
using Corvane.Engine.Input;

namespace Corvane.Game.Tests.Player;

public sealed class MovingTests
{
    private const float StartsWithin = 0.1f;

    private readonly record struct Run(Vector3 End, float Length, float JumpHeight, float JumpDelay);

    [Fact]
    public void TheSameKeysLeadTheSameWayAtEveryFrameRate()
    {
        Run[] runs = [.. new[] { 30, 60, 144 }.Select(Play)];
        string told = string.Join(" ", runs);
        Assert.All(runs, run =>
        {
            Assert.True(Vector3.Distance(run.End, runs[1].End) < runs[1].Length * 0.02f, told);
            Assert.True(MathF.Abs(run.JumpHeight - 1.2f) < 0.04f, told);
            Assert.True(run.JumpDelay <= StartsWithin + 1e-3f, told);
        });
    }

    [Fact]
    public void Who_stops_a_run_catches_himself_but_not_between_two_keys()
    {
        using var course = new PlayerCourse();
        bool IsBraking() => course.Player.Animator!.IsBraking;
        course.Hold(Key.W, 1f);
        course.Frame();
        course.Hold(Key.D, 0.5f);
        Assert.False(IsBraking());
        course.Wait(0.1f);
        Assert.True(IsBraking());
        course.Hold(Key.W);
        course.Wait(0.05f);
        Assert.False(IsBraking());
        course.Wait(0.5f);
        course.Release(Key.W);
        course.Wait(1f);
        Assert.Equal((false, 0f), (IsBraking(), course.Player.Speed));
    }

    [Fact]
    public void Who_stands_takes_his_ease_and_sets_off_with_a_step_of_its_own()
    {
        using var course = new PlayerCourse();
        string Clip() => course.Player.Animator!.Playback!.Current!.Motion.Name;
        course.Wait(1.5f);
        Assert.Equal("arga_stand", Clip());
        course.Hold(Key.W);
        course.Wait(0.1f);
        Assert.Equal("arga_start", Clip());
        course.Wait(0.5f);
        Assert.Contains("arga_run", Assert.IsType<Mixer>(course.Player.Animator!.Playback!.Current!.Motion).Clips.Select(moving => moving.Clip!.Name));
        course.Release(Key.W);
        course.Wait(1.4f);
        Assert.Equal("arga_stand", Clip());
        course.Hold(Key.LeftControl);
        course.Hold(Key.W);
        course.Wait(0.1f);
        Assert.IsType<Mixer>(course.Player.Animator!.Playback!.Current!.Motion);
    }

    private static Run Play(int framesPerSecond)
    {
        using var course = new PlayerCourse(framesPerSecond);
        float length = 0f;
        foreach (Key key in new[] { Key.W, Key.D, Key.S })
        {
            Vector3 start = course.Body.Position;
            course.Hold(key, 1.2f);
            length += Vector3.Distance(start, course.Body.Position);
        }

        course.Wait(1f);
        Vector3 end = course.Body.Position;
        double pressed = course.Host.Time.RealNow, left = 0.0;
        course.Hold(Key.Space);
        float top = 0f;
        while (course.Host.Time.RealNow < pressed + 1.0)
        {
            course.Frame();
            top = MathF.Max(top, course.Body.Position.Y);
            left = left == 0.0 && top > 0.01f ? course.Host.Time.RealNow : left;
        }

        return new Run(end, length, top, (float)(left - pressed));
    }
}
