/*
 * Watches sparring in the gym through the camera: who is there, who makes room and whether the
 * player stays in the picture. The tests switch from the street to the gym, wait until its people
 * are there, and start a match with tegar or go into combat directly. From then on they compare
 * positions of people and lens step by step. The places are given relative to the gym and its
 * people, so moving those changes what is tested.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Input;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Friends;
using Corvane.Game.Friends.Sparring;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;
using Corvane.Game.Talk.Staging;
using Corvane.Game.Town;
using Corvane.Play;

namespace Corvane.Game.Tests.Friends;

[Trait(SideBySide.Run, SideBySide.Long)]
public sealed class SparringInTheGymTests : IDisposable
{
    private readonly OpenGame _game = new();

    private RoomPeople People => _game.Host.World.Find<RoomPeople>()!;

    private EnemyAI? Opponent => _game.Host.World.Find<EnemyAI>();

    public void Dispose() => _game.Dispose();

    [Fact]
    public void Both_are_seen_from_the_first_moment_nobody_is_there_twice_and_the_coach_makes_room()
    {
        _game.InTheStreet();
        Get<TimeManager>().SetTimeAndDay(15f, 1);
        _game.Registry.SwitchScene(_game.Place("Gym"), 0, true, false, null);
        _game.Until(() => _game.IsPlayable && _game.Host.World.Find<RoomPeople>()?.Find("mangujang") != null);
        // Both are fetched before the match starts, because People no longer finds tegar while he
        // fights. The coach's place is noted as well, to see him return to it.
        Transform body = People.Find("tegar")!.Transform, coach = People.Find("mangujang")!.Transform;
        Vector3 home = coach.Position;
        SparringController sparring = Get<SparringController>();
        Assert.True(sparring.StartMatch(_game.Host.Assets.Get<NPCDataSO>("friends/tegar")!, body, _ => { }, "nobody_speaks"));
        _game.Seconds(1.0);
        // Height decides: the coach counts as out of the way when he stands more than half a metre
        // up, wherever that is.
        Assert.True(coach.Position.Y > 0.5f, "the coach stands where they fight");
        // The picture is looked at five times a second throughout the countdown. The lens has to
        // keep 2.5 m from the player, and tegar must not stand among the people of the room while
        // his fighting double is there.
        while (sparring.State == SparringState.Countdown)
        {
            _game.Seconds(0.2);
            Vector3 player = Get<IPlayerService>().PlayerTransform!.Position, lens = _game.Host.Cameras.Main!.Transform.Position;
            Assert.True(Vector3.Distance(lens, player) > 2.5f, $"the lens stands at {lens}, the player at {player}");
            Assert.Null(People.Find("tegar"));
        }

        // A vanished opponent ends the match without a blow. After that the coach has to walk back
        // to within 5 cm of his old place, and tegar's own body has to be active again.
        Opponent!.Object.Destroy();
        _game.Until(() => sparring.State == SparringState.Idle);
        _game.Until(() => Vector3.Distance(coach.Position, home) < 0.05f);
        Assert.True(body.Object.IsActive);
        Assert.Empty(_game.Errors);
    }

    [Fact]
    public void Whoever_has_lost_is_seen_in_the_first_picture_of_the_talk()
    {
        _game.InTheStreet();
        Get<TimeManager>().SetTimeAndDay(15f, 1);
        _game.Registry.SwitchScene(_game.Place("Gym"), 0, true, false, null);
        _game.Until(() => _game.IsPlayable && _game.Host.World.Find<RoomPeople>()?.Find("tegar") != null);
        SparringController sparring = Get<SparringController>();
        Assert.True(sparring.StartMatch(_game.Host.Assets.Get<NPCDataSO>("friends/tegar")!, People.Find("tegar")!.Transform, _ => { }));
        _game.Until(() => sparring.State == SparringState.Active);
        PlayerManager player = Get<IPlayerService>().PlayerManager!;
        // The player is moved before the blow that beats him, so the talk begins with him 2.5 m
        // from where he fought. A picture aimed at the old place would miss him.
        player.Transform.Position += new Vector3(0f, 0f, -2.5f);
        player.Get<PlayerStats>()!.TakeDamage(100000, true);
        TalkStage stage = _game.Host.World.Find<TalkStage>()!;
        _game.Until(() => stage.IsOn && stage.Picture.Length > 0);
        _game.Seconds(0.2);
        Assert.Equal("two", stage.Picture);
        // In the camera's own space Z is the depth. |X| < Z keeps the head within 45 degrees of
        // the middle and in front of the lens: X 1.2 at Z 2 passes, X 1.2 at Z 1 doesn't, and
        // behind the lens Z is negative and nothing passes.
        Vector3 head = _game.Host.Cameras.Main!.Transform.PointToLocal(player.Get<ClipPlayer>()!.SocketOf(Bone.Head).Transform.Position);
        Assert.True(MathF.Abs(head.X) < head.Z, $"the player's head is at {head}, fault {stage.Fault}");
    }

    [Theory]
    [InlineData(-1.4f, 5f, 135f)]
    [InlineData(3.3f, 6.1f, 180f)]
    public void With_his_back_to_the_wall_he_stays_in_the_picture(float right, float ahead, float turn)
    {
        _game.InTheStreet();
        _game.Registry.SwitchScene(_game.Place("Gym"), 0, true, false, null);
        _game.Until(() => _game.IsPlayable && _game.Host.World.Find<RoomPeople>() != null);
        // The place is reckoned from the coach's own: so far to the right, so far ahead and turned
        // by so many degrees. The two rows put the player close to a wall or a corner.
        QuestPlaces.Spot spot = Get<QuestPlaces>().Find("Gym/mangujang", new Vector3(right, 0f, ahead), turn)!.Value;
        PlayerManager player = Get<IPlayerService>().PlayerManager!;
        player.Teleport(spot.Position, Maths.Turn(spot.Yaw));
        player.LookAhead();
        _game.Seconds(0.5);
        _game.Host.World.Find<CombatModeManager>()!.EnterCombatImmediate();
        _game.Seconds(1.0);
        for (int step = 0; step < 20; step++)
        {
            // S is held for steps 0 to 11, about 1.2 s, and released for the remaining 0.8 s. The
            // distance is thus measured both while he backs away and while the camera settles.
            _game.Host.Devices.Set(Key.S, step < 12);
            _game.Seconds(0.1);
            // The position lies at the feet, so 1.3 m are added to measure from the chest, which
            // is what would fill the picture if the lens came too near.
            Vector3 chest = player.Transform.Position + Vector3.UnitY * 1.3f;
            float distance = Vector3.Distance(_game.Host.Cameras.Main!.Transform.Position, chest);
            Assert.True(distance > 0.85f, $"after {step * 0.1f:0.0} s the lens is {distance:0.00} m from the player");
        }
    }

    private T Get<T>() where T : class => _game.Host.Services.Resolve<T>()!;
}
