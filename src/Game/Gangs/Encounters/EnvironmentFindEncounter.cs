/*
 * Lays coins near the zone's centre and pays gold when the player walks up to them. Prepare
 * creates the object, IsReached measures the distance to it, and Begin removes it through Cancel
 * before paying and speaking. CanTrigger admits only zones that have a line to say about the find.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Effects;
using Corvane.Engine.Graphics;
using Corvane.Game.Economy;
using Corvane.Game.Talk;
using Corvane.Game.Things;

namespace Corvane.Game.Gangs.Encounters;

/// <summary>Money lies there, and somebody knows whose it was.</summary>
public sealed class EnvironmentFindEncounter : EncounterBase
{
    private const string Coins = "coins", Glint = "CoinGlint";
    private const float Reach = 1.6f, GroundSearch = 5f, Size = 2.2f;

    public int goldAmount = 20;

    private SceneObject? _coins;

    public override EncounterKind Kind => EncounterKind.EnvironmentFind;

    /// <summary>Nobody finds anything where there is nothing to tell about it.</summary>
    public override bool CanTrigger(EncounterContext context) => context.Get<Talks>().LinesOf("encounter_find", context.Zone.name).Any();

    public override void Prepare(EncounterContext context)
    {
        Host host = context.Host;
        // Falls back to the zone's centre when navigation finds no ground within 5 of it.
        Vector3 place = host.Navigation.Nearest(context.Zone.position, GroundSearch, out Vector3 ground) ? ground : context.Zone.position;
        // Stays inactive until mesh and glint are set, so that it does not appear half built.
        _coins = host.World.Create("Found money", scene: host.World.Persistent, active: false);
        _coins.Transform.Place(place + Vector3.UnitY * 0.03f, Maths.Turn(30f, 90f));
        _coins.Transform.LocalScale = new Vector3(Size);
        _coins.Add<MeshRenderer>().Meshes = [context.Get<HandThings>().MeshOf(Coins)];
        _coins.Add<EffectEmitter>().Effect = Glint;
        _coins.SetActive(true);
    }

    /// <summary>
    /// Measured from the coins, since they may lie away from the zone's centre; without living
    /// coins the answer is false.
    /// </summary>
    public override bool IsReached(EncounterContext context, Vector3 player) => _coins.IsAlive() && Vector3.Distance(_coins.Transform.Position, player) < Reach;

    public override bool Begin(EncounterContext context)
    {
        Cancel();
        context.Get<MoneyManager>().AddCurrency(CurrencyType.Gold, goldAmount);
        context.Get<Talks>().Say("encounter_find", context.Zone.name);
        return true;
    }

    public override void Cancel()
    {
        if (_coins.IsAlive())
        {
            _coins.Destroy();
        }

        _coins = null;
    }
}
