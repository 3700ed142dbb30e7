/*
 * Stages thugs around a friend of the player and rewards him for beating them. EncounterManager
 * asks CanTrigger and Weight, then calls Prepare, which picks the victim and places the thugs.
 * IsReached watches those thugs, and Begin hands them to StreetFight with a callback that pays out
 * only on a win. _victim and _thugs carry the state from Prepare to Begin, and Cancel clears both.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Economy;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Friends;
using Corvane.Game.Gangs.Territories;
using Corvane.Game.Talk;
using Corvane.Game.Talk.Files;

namespace Corvane.Game.Gangs.Encounters;

/// <summary>Somebody the player knows is bothered by people who want money for nothing.</summary>
public sealed class CivilianRescueEncounter : EncounterBase
{
    private const float Before = 1.4f, Apart = 0.9f, Noticed = 7f;

    public CharacterFaction thugFaction = CharacterFaction.SchoolBullies;
    public int minThugs = 1;
    public int maxThugs = 2;
    public int goldReward = 50;
    public int relationshipGain = 5;
    public float victimSearchRadius = 6f;

    /// <summary>So much more often it happens where people are, by day.</summary>
    public float publicZoneBonus = 2f;

    private readonly List<EnemyAI> _thugs = [];
    private readonly List<SocialNPC> _friends = [];
    private SocialNPC? _victim;

    public override EncounterKind Kind => EncounterKind.CivilianRescue;

    public override bool CanTrigger(EncounterContext context) => FindVictim(context) != null;

    /// <summary>
    /// The "or" belongs to the time pattern, so both times of day need a public zone: with
    /// baseWeight 1 and a bonus of 2, a public morning weighs 3 and a private one 1.
    /// </summary>
    public override float Weight(EncounterContext context) =>
        MathF.Max(LeastWeight, baseWeight + (context.Zone.isPublic && context.TimeOfDay is TimeOfDay.Morning or TimeOfDay.Afternoon ? publicZoneBonus : 0f));

    public override void Prepare(EncounterContext context)
    {
        _victim = FindVictim(context);
        List<EnemyEntry> rows = context.Get<EnemySpawner>().Database?.GetByGang(thugFaction) ?? [];
        // Without a victim or enemy rows no thugs are brought, so IsReached stays false and the
        // manager drops the plan once the player is far away.
        if (_victim == null || rows.Count == 0)
        {
            return;
        }

        Transform body = _victim.Body;
        int count = Math.Max(1, context.Host.Chance.WholeThrough(Math.Min(minThugs, maxThugs), Math.Max(minThugs, maxThugs)));
        for (int i = 0; i < count; i++)
        {
            // The row is centred in front of the victim: two thugs stand 0.45 to either side, a
            // single one straight ahead at 1.4.
            Vector3 place = body.Position + body.Forward * Before + body.Right * (Apart * (i - (count - 1) * 0.5f));
            if (context.Get<StreetFight>().Bring(rows[i % rows.Count], place, Maths.Yaw(body.Position - place)) is { } thug)
            {
                _thugs.Add(thug);
            }
        }
    }

    /// <summary>They notice whoever comes near them.</summary>
    public override bool IsReached(EncounterContext context, Vector3 player) => _thugs.Exists(thug => thug.IsAlive() && Vector3.Distance(thug.Transform.Position, player) < Noticed);

    public override bool Begin(EncounterContext context)
    {
        // Read now, since the callback runs once the outcome is known, and by then another Prepare
        // may have replaced _victim.
        string npcId = _victim?.NPCId ?? "", bond = _victim?.npcData?.relationShipData?.characterId ?? "";
        Vector3? place = _victim.IsAlive() ? _victim.Body.Position : null;
        List<EnemyAI> thugs = [.. _thugs];
        // The fight gets its own list, so a later Cancel dismisses none of these thugs.
        _thugs.Clear();
        return context.Get<StreetFight>().Begin(thugFaction, "", thugs, outcome =>
        {
            if (outcome != FightOutcome.Won)
            {
                return;
            }

            context.Get<MoneyManager>().AddCurrency(CurrencyType.Gold, goldReward);
            if (bond.Length > 0)
            {
                context.Get<RelationshipSystemManager>().IncreaseRelationshipLevel(bond, relationshipGain, applyCharmBonus: true);
            }

            if (ThanksOf(context, npcId) is { } thanks)
            {
                context.Get<Talks>().Say(thanks, place);
            }
        });
    }

    public override void Cancel()
    {
        StreetFight.Dismiss(_thugs);
        _thugs.Clear();
        _victim = null;
    }

    private static TalkRow? ThanksOf(EncounterContext context, string npcId) =>
        context.Get<Talks>().LinesOf("encounter_rescue", context.Zone.name).FirstOrDefault(line => line.Who == npcId);

    private SocialNPC? FindVictim(EncounterContext context)
    {
        _friends.Clear();
        context.Host.World.FindAll(_friends);
        // Drops null entries too, and measures from the zone's centre, not from the player.
        _friends.RemoveAll(friend => friend is not { IsInteracting: false, IsSparring: false } || Vector3.Distance(friend.Body.Position, context.Zone.position) > victimSearchRadius);

        // Rather somebody who has something to say about it.
        return _friends.Find(friend => ThanksOf(context, friend.NPCId) != null) ?? _friends.FirstOrDefault();
    }
}
