using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Hazards;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;
using Corvane.Game.Save;

namespace Corvane.Game.Quests.Washing;

/// <content>Who comes by while he works: some help, and some would rather fight for the wall, between soap and water.</content>
public sealed partial class Scrubbing
{
    [Inject] private EnemySpawner _spawner = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private SaveSystemManager _saves = null!;

    private SoapyGround? _soap;

    private void Receive(WorkVisit visit, PlayerManager player)
    {
        PutDown();

        // They gather round him, and the picture shows the middle of the wall.
        player.Teleport(OnWall(Vector2.Zero, Distance), player.Transform.Rotation);
        _talks.Start(visit.talk, success =>
        {
            if (!this.IsAlive() || !player.IsAlive())
            {
                return;
            }

            if (success && visit.flag.Length > 0 && _saves.GetGameFlag(visit.flag))
            {
                Fight(visit, player);
                return;
            }

            if (success)
            {
                coat!.TakeOff(Share + visit.helps);
            }

            if (Thing.IsServing)
            {
                TakeUp(player);
            }
        });
    }

    private void Fight(WorkVisit visit, PlayerManager player)
    {
        // With his back to the wall he sees who comes.
        player.Transform.Rotation = Maths.Look(coat!.Transform.Forward);
        player.LookAhead();
        if (_spawner.Challenge(visit.opponents) == 0)
        {
            return;
        }

        _soap = World.Create("Soap", coat.Transform).Add<SoapyGround>();
        int slips = 0;
        _soap.Slipped += _ =>
        {
            // Each line once: a ground that is always right tires.
            if (slips++ < _talks.LinesOf(Calls, "slip").Count())
            {
                Say("slip");
            }
        };
        Say("fight");
        _fights.OnCombatDisabled += DryUp;
    }

    private void DryUp()
    {
        _fights.OnCombatDisabled -= DryUp;
        if (_soap.IsAlive())
        {
            _soap.Object.Destroy();
            Say("peace");
        }

        _soap = null;
    }
}
