/*
 * Checks how friends of the player move and fight on an EnemyCourse, a small field with a player,
 * a camera and whatever people and walls a test puts there. Bring places a friend and Build the
 * walls; then the tests hold keys or deal blows, let frames pass and measure distances, angles,
 * targets and health. The loops count 60 frames to a second. Many checks are bounds and not exact
 * values, because movement and fights are played out in full.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Cameras;
using Corvane.Engine.Content;
using Corvane.Engine.Input;
using Corvane.Engine.Physics;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;

namespace Corvane.Game.Tests.Fighters;

public sealed class AllyTests
{
    [Fact]
    public void A_friend_walks_beside_the_player_and_his_steps_are_even()
    {
        using var field = new EnemyCourse();
        AllyAI joko = Bring(field, "joko", new Vector3(1f, 0f, -4f));
        field.Host.Devices.Set(Key.W, true);
        // Gives him time to catch up from four metres behind before his steps are measured.
        field.Wait(5f);
        var speeds = new List<float>();
        var turns = new List<float>();
        for (int i = 0; i < 180; i++)
        {
            // Read before the frame, so that the difference is the turn of this one frame.
            // DeltaAngle keeps a step from 359 to 1 degrees from counting as 358.
            float yaw = joko.Transform.Yaw;
            field.Frame();
            speeds.Add(joko.PlanarVelocity.Length());
            turns.Add(MathF.Abs(Maths.DeltaAngle(yaw, joko.Transform.Yaw)));
            Assert.InRange(Vector3.Distance(joko.Transform.Position, field.Player.Position), 1f, 2.4f);
        }

        Assert.True(speeds.Max() - speeds.Min() < 0.8f, $"between {speeds.Min():0.0} and {speeds.Max():0.0} m/s");
        // Two degrees a frame are 120 a second; more would be seen as a jerk.
        Assert.True(turns.Max() < 2f, $"turns by {turns.Max():0.0} degrees in a frame");
        field.Host.Devices.Set(Key.W, false);
        field.Wait(2.5f);
        Vector3 stands = joko.Transform.Position;
        field.Wait(1f);
        // After 2.5 seconds to come to rest he may drift less than two centimetres in a second.
        Assert.True(Vector3.Distance(stands, joko.Transform.Position) < 0.02f);
    }

    /// <summary>After a talk or a cut the player sees himself, and nobody walking out of the picture.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_friend_is_in_nobodys_way_after_a_talk_or_a_cut(bool isCut)
    {
        using var field = new EnemyCourse();
        AllyAI joko = Bring(field, "joko", new Vector3(1f, 0f, -4f));
        field.Wait(3f);
        Vector3 eye = field.Host.Cameras.Main!.View.Position, player = field.Player.Position;
        if (isCut)
        {
            eye = player + new Vector3(2.6f, 1.4f, -1.8f);
            // The high priority makes this the camera in use, and a blend of 0 makes the change a
            // cut.
            VirtualCamera shot = field.Host.World.Create("Shot").Add<VirtualCamera>();
            (shot.Priority, shot.BlendTime) = (100, 0f);
            shot.Transform.Place(eye, Maths.Look(player - eye));
        }

        // Puts him straight into the line between camera and player, at two fifths of the way and
        // on the ground.
        joko.Transform.Position = Vector3.Lerp(player, eye, 0.4f) with { Y = player.Y };
        if (!isCut)
        {
            // A talk is told by its notice, a cut by nothing but the change of camera, so he has
            // to react to either.
            field.Host.Services.Resolve<DialogueNotices>()!.NotifyFinished();
        }

        // About six frames, too few to walk away: he must already be out of the picture.
        field.Wait(0.1f);
        Assert.True(Maths.Angle(Maths.Level(player - eye), Maths.Level(joko.Transform.Position - eye)) > 8f);
    }

    /// <summary>He may have stood there when the player turned to somebody, or come along with him while he pushes something.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_friend_stands_neither_before_the_player_nor_before_whom_he_turns_to(bool isPushing)
    {
        using var field = new EnemyCourse();
        AllyAI joko = Bring(field, "joko", new Vector3(1f, 0f, -1f));
        field.Wait(1f);
        IPlayerService players = field.Host.Services.Resolve<IPlayerService>()!;
        // A function and not a value, because the camera moves during the test.
        Vector3 Eye() => field.Host.Cameras.Main!.View.Position;
        if (isPushing)
        {
            players.PlayerManager!.Hold("trolley");
            joko.Transform.Position = Vector3.Lerp(field.Player.Position, Eye(), 0.3f) with { Y = field.Player.Position.Y };
            int seen = 0;
            for (int i = 0; i < 360; i++)
            {
                // Pushes the player on at two metres a second without any key.
                field.Player.Object.Get<CharacterBody>()!.Move(field.Player.Forward * (2f / 60f));
                field.Frame();
                // The first 180 frames are left to him for getting out of the way; in each of the
                // 180 after them he must leave the player in sight.
                seen += i >= 180 && !PlacesBeside.Covers(joko.Transform.Position, Eye(), field.Player.Position) ? 1 : 0;
            }

            Assert.Equal(180, seen);
            Assert.InRange(Vector3.Distance(joko.Transform.Position, field.Player.Position), 0.8f, 2.5f);
            return;
        }

        Vector3 whom = field.Player.Position + field.Player.Forward * 4f;
        // Asked for anew whenever somebody wants to know what the player is turned to; here it is
        // a place four metres ahead, with the friend halfway to it.
        players.Interest = () => whom;
        joko.Transform.Position = Vector3.Lerp(field.Player.Position, whom, 0.5f);
        field.Wait(3f);
        // Three lines have to be free: camera to the other, player to the other, and camera to the
        // player.
        Assert.False(PlacesBeside.Covers(joko.Transform.Position, Eye(), whom));
        Assert.False(PlacesBeside.Covers(joko.Transform.Position, field.Player.Position, whom));
        Assert.False(PlacesBeside.Covers(joko.Transform.Position, Eye(), field.Player.Position));
        // He also has to face roughly the one whom the player turns to, and not just stand aside.
        Assert.True(Maths.Angle(joko.Transform.Forward, Maths.Level(whom - joko.Transform.Position)) < 60f);
    }

    [Fact]
    public void Friends_who_stand_in_each_other_make_room()
    {
        using var field = new EnemyCourse();
        // The two stand 0.2 metres apart and both close to the player, so all three pairs have to
        // part.
        AllyAI joko = Bring(field, "joko", new Vector3(0.4f, 0f, 0f)), bimo = Bring(field, "bimo", new Vector3(0.4f, 0f, -0.2f));
        field.Wait(3f);
        Assert.All([(joko.Transform, field.Player), (bimo.Transform, field.Player), (joko.Transform, bimo.Transform)],
            two => Assert.True(Vector3.Distance(two.Item1.Position, two.Item2.Position) > 1.05f));
    }

    [Fact]
    public void Two_friends_take_two_others_and_follow_again_even_from_the_ground()
    {
        using var field = new EnemyCourse();
        AllyAI joko = Bring(field, "joko", new Vector3(2f, 0f, -1f)), bimo = Bring(field, "bimo", new Vector3(-2f, 0f, -1f));
        // Three opponents for two friends, so that both can have one of their own.
        EnemyAI[] foes = [field.Meet("ipul", 5f), field.Meet("wawan", 6f, "", 3f), field.Meet("gembul", 6f, "", -3f)];
        int before = foes.Sum(foe => foe.CurrentHealth), apart = 0, frames = 0;
        for (int i = 0; i < 20 * 60; i++)
        {
            // Keeps the player on his feet, so that the fight goes on for the whole 20 seconds.
            field.Stats.Heal(100f, false);
            field.Frame();
            // Counts frames in which both have a target and no opponent has fallen yet, as the
            // choice is free only then.
            if (joko.TargetEnemy != null && bimo.TargetEnemy != null && !Array.Exists(foes, foe => foe.IsDead))
            {
                frames++;
                apart += joko.TargetEnemy != bimo.TargetEnemy ? 1 : 0;
            }
        }

        // With no counted frame 0 > 0 is false, so friends who never pick a target fail here too.
        Assert.True(apart > frames * 0.9f, $"they go for the same one in {frames - apart} of {frames} frames");
        Assert.True(foes.Sum(foe => foe.CurrentHealth) < before, "the friends never hit anybody");

        joko.TakeDamage(field.Blow(999f) with { Attacker = foes[0].Transform });
        Assert.True(joko.IsDead);
        foreach (EnemyAI foe in foes)
        {
            // One of them may hold up his arms.
            while (!foe.IsDead)
            {
                foe.TakeDamage(field.Blow(9999f) with { IsUnblockable = true });
                field.Frame();
            }
        }

        // Nobody helps him up in this test; ten seconds must be enough for him to rise by himself
        // and come back.
        field.Wait(10f);
        Assert.All([joko, bimo], friend =>
        {
            Assert.Equal((FighterState.Free, AllyAI.Task.Follow), (friend.Body.State, friend.Doing));
            Assert.True(Vector3.Distance(friend.Transform.Position, field.Player.Position) < 3.5f);
        });
    }

    /// <summary>In the middle of a fight the player can't run to him first.</summary>
    [Fact]
    public void A_friend_on_the_ground_gets_up_for_the_key_from_as_far_as_its_sign_reaches()
    {
        using var field = new EnemyCourse();
        AllyAI joko = Bring(field, "joko", new Vector3(3f, 0f, 0f));
        EnemyAI foe = field.Meet("ipul", 6f);
        field.Wait(0.3f);
        // Unblockable, so that the blow surely fells him while the opponent is still alive.
        joko.TakeDamage(field.Blow(9999f) with { Attacker = foe.Transform, IsUnblockable = true });
        field.Wait(1f);
        Assert.True(joko.IsDead);

        // Called while the player stands where he was, about three metres off.
        joko.HelpUp();
        field.Wait(1.5f);
        Assert.False(joko.IsDead);
    }

    [Fact]
    public void Friends_dont_win_before_the_player_has_struck_somebody()
    {
        using var field = new EnemyCourse();
        Bring(field, "joko", new Vector3(2f, 0f, -1f));
        Bring(field, "bimo", new Vector3(-2f, 0f, -1f));
        EnemyAI[] foes = [field.Meet("ipul", 5f), field.Meet("wawan", 6f, "", 3f)];
        int full = foes.Sum(foe => foe.CurrentHealth);
        // Returns the health that both opponents lose in the given time. It compares before and
        // after, so it can be called again in the same fight.
        int LostIn(int seconds)
        {
            int before = foes.Sum(foe => foe.CurrentHealth);
            for (int i = 0; i < seconds * 60; i++)
            {
                field.Stats.Heal(100f, false);
                field.Frame();
            }

            return before - foes.Sum(foe => foe.CurrentHealth);
        }

        int without = LostIn(10);
        // The friends must hit at least once, but may take no more than a third of all health.
        Assert.InRange(without, 1, full / 3);
        // Reports a blow of the player without dealing one, so what is measured next is still the
        // friends' work.
        field.Stats.TellContact();
        int with = LostIn(10);
        Assert.True(with > without * 1.5f, $"{without} before his first blow, {with} after it");
    }

    [Fact]
    public void The_players_blows_pass_a_friend_and_meet_an_opponent()
    {
        using var field = new EnemyCourse();
        AllyAI bimo = Bring(field, "bimo", new Vector3(0f, 0f, 0.9f));
        EnemyAI foe = field.Meet("ipul", 12f);
        // Holds somebody 0.9 metres before the player and strikes for the given seconds: the
        // button is down for 3 of every 20 frames, so three blows a second. Returns the longest
        // combo reached.
        int Strike(Transform before, int seconds)
        {
            int most = 0;
            for (int i = 0; i < seconds * 60; i++)
            {
                field.Stats.Heal(100f, false);
                // Set again in each frame, because both of them move and the target would
                // otherwise walk out of reach.
                before.Position = field.Player.Position + field.Player.Forward * 0.9f;
                field.Host.Devices.Set(MouseButton.Left, i % 20 < 3);
                field.Frame();
                most = Math.Max(most, field.Mode.GetCurrentCombo());
            }

            return most;
        }

        // The blows are struck before the health is read, as tuples are evaluated from left to
        // right. The opponent starts 12 metres away, so he has little chance to hurt the friend
        // meanwhile.
        Assert.Equal((0, bimo.MaxHealth), (Strike(bimo.Transform, 2), bimo.CurrentHealth));
        // Taken away, so that he neither stands in between nor joins in when the opponent is
        // struck.
        bimo.Object.Destroy();
        Assert.True(Strike(foe.Transform, 2) > 0);
    }

    [Fact]
    public void A_friend_in_a_corner_gets_out_past_his_opponent()
    {
        using var field = new EnemyCourse();
        // A pen of three walls, 3.5 metres wide inside and open towards positive Z. The opponent
        // stands in the middle between the friend and the opening.
        Build(field, (new(0f, 1f, -9f), new(8f, 2f, 0.5f)), (new(-2f, 1f, -7f), new(0.5f, 2f, 4f)), (new(2f, 1f, -7f), new(0.5f, 2f, 4f)));
        AllyAI joko = Bring(field, "joko", new Vector3(0f, 0f, -8f));
        EnemyAI foe = field.Meet("ipul", -6.4f);
        bool isOut = false;
        for (int i = 0; i < 12 * 60 && !isOut; i++)
        {
            field.Frame();
            // Being 0.4 metres past him counts as out; the loop stops there or gives up after 12
            // seconds.
            isOut = joko.Transform.Position.Z > foe.Transform.Position.Z + 0.4f;
        }

        Assert.True(isOut, $"he stands at {joko.Transform.Position}, his opponent at {foe.Transform.Position}");
    }

    /// <summary>In an aisle stand one or all three of them; in a wider alley he finds room beside them, but not enough.</summary>
    [Theory]
    [InlineData(0.7f, 1)]
    [InlineData(0.7f, 3)]
    [InlineData(0.95f, 3)]
    public void Friends_in_the_only_way_out_let_the_player_by(float halfWidth, int friends)
    {
        using var field = new EnemyCourse();
        // The walls are half a metre thick, so a half width of 0.7 leaves 0.9 metres between them
        // and 0.95 leaves 1.4. They end at Z = 3.
        Build(field, (new(-halfWidth, 1f, 1f), new(0.5f, 2f, 4f)), (new(halfWidth, 1f, 1f), new(0.5f, 2f, 4f)));
        AllyAI joko = Bring(field, "joko", new Vector3(0f, 0f, 1.2f));
        for (int i = 1; i < friends; i++)
        {
            // One behind the other at 1.2, 1.8 and 2.4, all between the walls and in the player's
            // way.
            Bring(field, i == 1 ? "bimo" : "laras", new Vector3(0f, 0f, 1.2f + 0.6f * i));
        }

        field.Wait(0.3f);
        field.Host.Devices.Set(Key.W, true);
        field.Wait(3f);
        // Beyond the end of the walls, so he has passed the friends and not just pushed into them.
        Assert.True(field.Player.Position.Z > 3f, $"the player stands at {field.Player.Position}, his friend at {joko.Transform.Position}");

        field.Host.Devices.Set(Key.W, false);
        field.Wait(3f);
        // Letting him by must not mean losing him: the first friend is near again once the player
        // stands.
        Assert.InRange(Maths.Level(joko.Transform.Position - field.Player.Position).Length(), 0.5f, 3.5f);
    }

    /// <summary>Beside a wall, in a lane and in a narrow one: they run one behind the other where there is no room beside each other.</summary>
    [Theory]
    [InlineData(-1.7f, 8f)]
    [InlineData(-1.6f, 1.6f)]
    [InlineData(-1.1f, 1.1f)]
    public void Friends_keep_clear_of_each_other_and_of_walls(float left, float right)
    {
        const float Thick = 0.5f;
        using var field = new EnemyCourse();
        // Moved outwards by half their thickness, so that left and right are the inner faces. The
        // lanes are 9.7, 3.2 and 2.2 metres wide.
        Build(field, (new(left - Thick * 0.5f, 1f, 5f), new(Thick, 2f, 28f)), (new(right + Thick * 0.5f, 1f, 5f), new(Thick, 2f, 28f)));
        // Comes after the walls, so that the ways are sought with them in place.
        field.FindWays();
        Transform[] all = [field.Player, Bring(field, "joko", new Vector3(0.5f, 0f, -1.5f)).Transform, Bring(field, "bimo", new Vector3(-0.5f, 0f, -2.5f)).Transform, Bring(field, "laras", new Vector3(0.4f, 0f, -3.5f)).Transform];
        field.Wait(0.3f);
        field.Host.Devices.Set(Key.W, true);
        field.Wait(1.2f);
        int looks = 0, close = 0, walls = 0;
        for (int i = 0; i < 240; i++)
        {
            // The player runs for one second and then stands for three, so the frames also cover
            // the moment when the friends behind him have to stop.
            field.Host.Devices.Set(Key.W, i < 60);
            field.Frame();
            looks++;
            // One for the whole frame if any two are closer than 0.6 metres, however many pairs
            // there are.
            close += all.Any(one => all.Any(other => other != one && Maths.Level(other.Position - one.Position).Length() < 0.6f)) ? 1 : 0;
            // Leaves out the player, who comes first in the list, and counts frames in which a
            // friend is less than half a metre from a wall.
            walls += all.Skip(1).Any(one => one.Position.X - left < 0.5f || right - one.Position.X < 0.5f) ? 1 : 0;
        }

        // Nobody may touch another in any of the 240 frames, while nearness to a wall is allowed
        // in fewer than 120, as the narrow lane leaves little choice.
        Assert.True(close == 0 && walls < looks / 2, $"of {looks} pictures in {close} they touch each other and in {walls} a wall; they stand at {string.Join(' ', all.Select(static one => one.Position))}");
    }

    [Fact]
    public void The_best_of_the_friends_turns_most_blows_aside()
    {
        using var field = new EnemyCourse();
        // Deals one friend 20 light blows of a single point, 1.6 seconds apart, and counts those
        // that TakeDamage reports as landed.
        int Landed(string name)
        {
            AllyAI friend = Bring(field, name, new Vector3(0f, 0f, 3f));
            field.Wait(0.2f);
            int landed = 0;
            for (int i = 0; i < 20; i++)
            {
                landed += friend.TakeDamage(field.Blow(1f, HitPower.Light)) ? 1 : 0;
                field.Wait(1.6f);
            }

            // Frees the place for the next friend, who is put on the same spot.
            friend.Object.Destroy();
            return landed;
        }

        int master = Landed("yudha");
        // At least 8 of 20 are turned aside, but one must land, so that he can still be hit at
        // all.
        Assert.InRange(master, 1, 12);
        Assert.True(Landed("joko") >= 19);
    }

    private static void Build(EnemyCourse field, params ReadOnlySpan<(Vector3 Center, Vector3 Size)> walls)
    {
        foreach ((Vector3 center, Vector3 size) in walls)
        {
            // Size is the full length of each side: a centre at height 1 with a size of 2 stands
            // on the ground.
            SceneObject wall = field.Host.World.Create("Wall");
            wall.Transform.Position = center;
            wall.Add<Corvane.Engine.Physics.BoxCollider>().Size = size;
        }
    }

    internal static AllyAI Bring(EnemyCourse field, string name, Vector3 place)
    {
        // All friends are copies of one template and differ by the data given to them. The copy
        // begins inactive, so that characterData is set before he wakes; switched on earlier, he
        // would start without it.
        SceneObject body = field.Host.World.Copy(field.Host.Assets.Get<Template>("people/ally")!, null, place, Quaternion.Identity, false);
        AllyAI friend = body.Get<AllyAI>()!;
        friend.characterData = field.Host.Assets.Get<CharacterBaseStats>(name);
        body.SetActive(true);
        return friend;
    }
}
