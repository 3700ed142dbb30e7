using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Gangs.Boards;
using Corvane.Game.Interaction;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Talk;
using Corvane.Game.UI;
using Corvane.Game.Town;

namespace Corvane.Game.Gangs.Territories;

/// <summary>Lets the player upset those who sit at a corner, by the one thing that does it. He fights whom he sees there.</summary>
public sealed class TerritoryBrawlTrigger : Interactable
{
    private const int GpBase = 100, GpDifficultyStep = 40;
    private const float HqMultiplier = 1.5f;

    /// <summary>Seconds in which he may look at what he has done.</summary>
    private const float BeforeBoard = 1.5f;

    /// <summary>From 1 on: what beating them is worth.</summary>
    public int gangDifficultyIndex = 1;

    /// <summary>The share of a level that a victory brings.</summary>
    public float winXpLevelFraction = 0.1f;

    [Inject] private GangHangoutManager _hangouts = null!;
    [Inject] private GangPointsServiceImpl _points = null!;
    [Inject] private FactionServiceImpl _factions = null!;
    [Inject] private StreetFight _fight = null!;
    [Inject] private EnemySpawner _spawner = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private GameManager _screens = null!;
    [Inject] private Talks _talks = null!;

    private TerritoryHangoutSpawner? _crowd;

    /// <summary>Whoever stands at a bench means the bench.</summary>
    internal override bool ComesLast => true;

    protected override void OnStart()
    {
        base.OnStart();
        interactionType = InteractionType.COMBAT;
        _crowd = Get<TerritoryHangoutSpawner>();
        objName = "CHALLENGE_" + _crowd?.Ground?.gang.ToUpperInvariant();
    }

    protected override bool IsOpen() => base.IsOpen() && _crowd is { IsSomebodyHere: true } && !_fight.IsOn;

    protected override bool Act()
    {
        if (_crowd is not { Ground: { } ground } crowd || _spawner.Database is not { } table)
        {
            return false;
        }

        CharacterFaction gang = GangFactionMap.ToFaction(ground.gang);
        List<(EnemyEntry, Vector3, float)> opponents = [];
        foreach ((string who, Town.Crowd.AmbientNPC body) in crowd.Members)
        {
            if (table.entries.Find(row => row.characterStats?.characterId == who) is { } row)
            {
                opponents.Add((row, body.Transform.Position, body.Transform.Yaw));
            }
        }

        crowd.DespawnAll();
        string map = GangHangoutManager.IsHeadquarters(ground) ? GangRankDifficultyMap.HomeKey : GangRankDifficultyMap.StreetKey;
        Say(gang, "begins_" + ground.id);
        return _fight.Begin(gang, map, opponents, outcome => End(ground, gang, outcome));
    }

    private void Say(CharacterFaction gang, string moment) => _talks.Say("corner_" + gang, moment);

    /// <summary>It may be over far from here, when nothing of this corner is left but its record.</summary>
    private void End(TownPlaces.Ground ground, CharacterFaction gang, FightOutcome outcome)
    {
        if (outcome == FightOutcome.Lost)
        {
            Say(gang, "win");
            return;
        }

        _hangouts.DriveAway(ground);
        _factions.IncrementStreetBrawlWins(gang);
        float share = GangHangoutManager.IsHeadquarters(ground) ? HqMultiplier : 1f;
        _points.AddPoints(Maths.Round(share * (GpBase + GpDifficultyStep * gangDifficultyIndex)));
        if (_players.GetComponent<Combat.Blows.PlayerStats>() is { } stats)
        {
            stats.GainXp(stats.XPToNextLevel * winXpLevelFraction);
        }

        _quests.OnGangFightWon();
        Say(gang, "beaten");
        Host.Routines.After(null, BeforeBoard, () =>
        {
            if (!_screens.IsLoading && !_screens.IsInteractionLocked)
            {
                _screens.OpenLeaderboard(LeaderboardKind.Gang);
            }
        });
    }
}
