/*
 * Checks where people look, who speaks and how they stand, by running a PlayerCourse frame by
 * frame and reading the results off the bodies. Add sets up a person with ClipPlayer, PersonFigure
 * and Attention; Attention's Weight tells how far the look has taken hold, from 0 to 1, and
 * OffTarget measures from pose and gaze whether the eyes really meet a face. Most tests count
 * frames over a long stretch and compare against wide limits, because glances come and go.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;
using Corvane.Game.Social;
using Corvane.Game.Tests.Player;
using Corvane.Game.Things;

namespace Corvane.Game.Tests.Social;

public sealed class AttentionTests
{
    /// <summary>Where the player stands, seen from somebody who looks north, and whether he is looked at in half a minute.</summary>
    [Theory]
    [InlineData(0f, 2f, true)]
    [InlineData(2f, 1f, true)]
    [InlineData(0f, -2f, false)]
    [InlineData(0f, 8f, false)]
    public void A_player_who_comes_close_is_looked_at_for_a_while(float right, float ahead, bool isSeen)
    {
        using var course = new PlayerCourse();
        Attention wati = Add(course, "Wati", new Vector3(20f, 0f, 0f));
        // North is +Z and right is +X, so (2, 1) stands ahead to the right, (0, -2) behind her
        // back and (0, 8) ahead but too far off.
        course.Player.Teleport(wati.Transform.Position + new Vector3(right, 0f, ahead), Quaternion.Identity);
        int looking = 0, elsewhere = 0;
        for (int frame = 0; frame < 30 * 60; frame++)
        {
            course.Frame();
            // Frames with a weight between 0 and 1, while the look turns to or away, count neither
            // as looking nor as elsewhere.
            elsewhere += wati.Weight <= 0f ? 1 : 0;
            if (wati.Weight >= 1f)
            {
                looking++;
                // The angle is checked only at full weight; during the turn the eyes are still on
                // their way.
                Assert.True(OffTarget(wati, course.Body) < 6f, $"Her eyes are {OffTarget(wati, course.Body):0} degrees off.");
            }
        }

        // More than 60 of the 1800 frames must be full looks if he is to be seen. Where he isn't,
        // up to 60 are still let through.
        Assert.Equal(isSeen, looking > 60);
        Assert.True(elsewhere > 60, "She stares.");
    }

    [Fact]
    public void Whoever_talks_looks_at_the_other_one_unless_he_has_other_worries()
    {
        using var course = new PlayerCourse();
        Attention wati = Add(course, "Wati", new Vector3(20f, 0f, 0f)), agus = Add(course, "Agus", new Vector3(20.8f, 0f, 1.2f));
        // The player stands close as well, so she has somebody else to look at and must still
        // prefer her partner.
        course.Player.Teleport(new Vector3(19f, 0f, 1f), Quaternion.Identity);
        wati.Partner = agus.Transform;
        int looking = 0;
        for (int frame = 0; frame < 20 * 60; frame++)
        {
            course.Frame();
            looking += wati.Weight >= 1f && OffTarget(wati, agus.Transform) < 6f ? 1 : 0;
        }

        // Of 1200 frames at least 600 go to the partner, but at most 1170, so she must also look
        // away, or take time to turn, for half a second in all.
        Assert.InRange(looking, 20 * 60 / 2, 20 * 60 - 30);
        wati.IsElsewhere = true;
        course.Wait(1f);
        Assert.Equal(0f, wati.Weight);
        // Weight 0 alone would not show that the eyes have gone back to the middle; the gaze on
        // the body must be cleared too.
        Assert.Equal(Vector2.Zero, wati.Get<ClipPlayer>()!.Gaze);

        wati.IsElsewhere = false;
        // Partner still refers to the destroyed person here. Nothing is asserted afterwards: five
        // seconds of frames just have to pass without an exception.
        agus.Object.Destroy();
        course.Wait(5f);
    }

    /// <summary>Three stand together: one speaks, with lips and hands, the others look at him, and no two of them stand alike.</summary>
    [Fact]
    public void Whoever_has_the_word_is_looked_at_by_those_who_stand_with_him()
    {
        using var course = new PlayerCourse();
        Attention wati = Add(course, "Wati", new Vector3(20f, 0f, 0f)), agus = Add(course, "Agus", new Vector3(20.8f, 0f, 1.2f)), rini = Add(course, "Rini", new Vector3(19.2f, 0f, 0f));
        Attention[] all = [wati, agus, rini];
        ClipPlayer[] bodies = [.. all.Select(static one => one.Get<ClipPlayer>()!)];
        agus.Transform.Yaw = 180f;
        // Ten metres away, so that the player doesn't draw the looks that are measured here.
        course.Player.Teleport(new Vector3(30f, 0f, 0f), Quaternion.Identity);
        foreach (ClipPlayer body in bodies)
        {
            // Each body plays its stance before the next one chooses, so that a later choice can
            // differ from what the others are already playing.
            body.Play(Stances.Choose(course.Host, body));
        }

        course.Wait(1f);
        // A trailing 2 is cut off the clip name, so a clip and its second variant count as the
        // same stance and three really different ones are needed.
        Assert.Equal(3, bodies.Select(static body => body.Current!.Clip!.Name.TrimEnd('2')).Distinct().Count());

        Speech speech = course.Host.Services.Resolve<Speech>()!;
        // The speech is given only a position, that of Agus, and he is the one expected to move
        // his lips.
        speech.Begin("", agus.Transform.Position, true);
        course.Wait(1f);
        Assert.True(agus.Get<PersonFigure>()!.IsTalking);
        Assert.Equal("gesture_ask", bodies[1].Layers[ClipPlayer.BearingLayer].Current?.Clip?.Name);
        Assert.All([wati, rini], other => Assert.InRange(OffTarget(other, agus.Transform), 0f, 8f));

        speech.End();
        course.Wait(1f);
        Assert.False(agus.Get<PersonFigure>()!.IsTalking);
        Assert.Equal(0f, bodies[1].Layers[ClipPlayer.BearingLayer].Weight);

        // In a staged talk, too, whoever stands by looks at the speaker, unless he talks himself.
        (speech.OnStage, rini.Partner) = (agus.Transform, wati.Transform);
        course.Wait(1f);
        Assert.InRange(OffTarget(wati, agus.Transform), 0f, 8f);
        // Rini has a partner of her own, so she must not be fixed on the speaker: either her look
        // isn't at full weight or it points more than 20 degrees past him.
        Assert.True(rini.Weight < 1f || OffTarget(rini, agus.Transform) > 20f);
    }

    /// <summary>They take turns, all look at who tells, and whoever is called away leaves nothing behind.</summary>
    [Fact]
    public void Those_who_wait_beside_each_other_talk()
    {
        using var course = new PlayerCourse();
        // All three waiters share this one company, through which they can take turns.
        var company = new Company(course.Host);
        // The places bend slightly: (20, 0), (21.1, 0.3) and (22.2, 1.2) in X and Z.
        ClipPlayer[] bodies = [.. new[] { "Wati", "Agus", "Rini" }.Select((name, i) => Add(course, name, new Vector3(20f + i * 1.1f, 0f, i * i * 0.3f)).Get<ClipPlayer>()!)];
        Waiter[] all = [.. bodies.Select(body => new Waiter(course.Host, company, body))];
        course.Player.Teleport(new Vector3(30f, 0f, 0f), Quaternion.Identity);
        HashSet<Transform> told = [];
        int talks = 0;
        for (int frame = 0; frame < 90 * 60; frame++)
        {
            for (int i = 0; i < all.Length; i++)
            {
                // Wait is asked once per person and frame, before the frame runs. True means that
                // there is a clip to start; on false the current one plays on.
                if (all[i].Wait())
                {
                    bodies[i].Play(all[i].Clip!);
                }
            }

            course.Frame();
            if (Array.Find(bodies, static body => body.Get<PersonFigure>()!.IsTalking) is { } teller)
            {
                talks++;
                told.Add(teller.Transform);
                // While somebody tells, a listener's partner is the teller or nobody. The teller
                // is left out, since his own partner is one of the others.
                Assert.All(all, one => Assert.True(one.Partner == null || one.Partner == teller.Transform || one == all[Array.IndexOf(bodies, teller)]));
            }
        }

        Assert.Equal(3, told.Count);
        // Somebody talks in at least 1200 of the 5400 frames, so silence in between is allowed.
        Assert.InRange(talks, 20 * 60, 90 * 60);
        Array.ForEach(all, static one => one.Stop());
        // One frame has to pass after Stop before lips are still and nothing is left in the hands.
        course.Frame();
        Assert.All(bodies, static body => Assert.True(!body.Get<PersonFigure>()!.IsTalking && body.Object.GetBelow<HeldThing>() == null));
    }

    [Fact]
    public void No_two_who_sit_beside_each_other_sit_alike()
    {
        using var course = new PlayerCourse();
        ClipPlayer[] bodies = [.. Enumerable.Range(0, 5).Select(i => Add(course, $"{i}", new Vector3(20f + i * 0.7f, 0f, 0f)).Get<ClipPlayer>()!)];
        foreach (ClipPlayer body in bodies)
        {
            // Started one after the other with no blend, so each call to Vary can take account of
            // those already sitting.
            body.Play(Stances.Vary(course.Host, body, course.Host.Animation.ClipOf("sit_loop")), 0f);
        }

        Assert.Equal(5, bodies.Select(static body => body.Current!.Clip!.Name).Distinct().Count());
        // Only clips that have variants are exchanged; look_phone comes back as it is, even with
        // neighbours around.
        Assert.Equal("look_phone", Stances.Vary(course.Host, bodies[0], course.Host.Animation.ClipOf("look_phone")).Name);
    }

    /// <summary>
    /// ClipPlayer and PersonFigure are added before Attention, and the idle clip already plays, so
    /// there is a pose to look from.
    /// </summary>
    private static Attention Add(PlayerCourse course, string name, Vector3 place)
    {
        SceneObject somebody = course.Host.World.Create(name);
        somebody.Transform.Position = place;
        somebody.Add<ClipPlayer>().Play(course.Host.Animation.ClipOf("idle"));
        somebody.Add<PersonFigure>();
        return somebody.Add<Attention>();
    }

    /// <summary>Degrees between where the eyes look and the other one's face.</summary>
    private static float OffTarget(Attention who, Transform whom)
    {
        ClipPlayer clips = who.Get<ClipPlayer>()!;
        Quaternion head = who.Transform.Rotation * clips.Pose[Bone.Head];
        // The eyes sit 0.11 above and 0.09 in front of the head joint, and the offset turns with
        // the head.
        Vector3 eyes = who.Transform.PointToWorld(clips.Pose.JointOf(Bone.Head)) + Vector3.Transform(new Vector3(0f, 0.11f, 0.09f), head);
        // The gaze comes on top of the head's turn. Its Y counts upwards, hence the minus sign
        // before it becomes a pitch.
        Vector3 looks = Vector3.Transform(Vector3.UnitZ, head * Maths.Turn(clips.Gaze.X, -clips.Gaze.Y));
        // The face is taken to be 1.58 above the other one's feet, whatever pose he is in.
        return Maths.Angle(whom.Position + new Vector3(0f, 1.58f, 0f) - eyes, looks);
    }
}
