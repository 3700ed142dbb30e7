using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Gangs.Boards;
using Corvane.Game.Interaction;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Talk;
using Corvane.Game.Things.Clothes;
using Corvane.Game.Town;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Gangs.Territories;

/// <summary>
/// Lets the player upset those who sit at a corner, by the one thing that does it. He fights whom he sees there. How they stand to him
/// shows before: a friend is greeted, and an enemy finds somebody in his way.
/// </summary>
public sealed class TerritoryBrawlTrigger : Interactable
{
    private const int GpBase = 100, GpDifficultyStep = 40;
    private const float HqMultiplier = 1.5f;

    /// <summary>Seconds in which he may look at what he has done.</summary>
    private const float BeforeBoard = 1.5f;

    /// <summary>How near one has to come to be noticed, how far one has gone when they make a remark, and between which distances they are overheard.</summary>
    private const float Noticed = 6.5f, Minded = 8f, Gone = 9.5f, Overheard = 24f;

    /// <summary>Whoever has just talked to somebody here may still press the key that ended it.</summary>
    private const float AfterTalk = 1.5f;

    /// <summary>From 1 on: what beating them is worth.</summary>
    public int gangDifficultyIndex = 1;

    /// <summary>Stands there once their leader is a friend.</summary>
    public SceneObject? friendsThing;

    /// <summary>The share of a level that a victory brings.</summary>
    public float winXpLevelFraction = 0.03f;

    [Inject] private GangHangoutManager _hangouts = null!;
    [Inject] private GangPointsServiceImpl _points = null!;
    [Inject] private FactionServiceImpl _factions = null!;
    [Inject] private StreetFight _fight = null!;
    [Inject] private EnemySpawner _spawner = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private SkinManager _wardrobe = null!;
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private UIRegistry _uiRegistry = null!;

    private TerritoryHangoutSpawner? _crowd;
    private bool _isNoticed;
    private bool _isHeard;

    /// <summary>Whether they have shown him what they think of him, and who stands in his way for it.</summary>
    private bool _isMinded;
    private AmbientNPC? _barring;
    private double _mayBeginAt;

    /// <summary>Whoever stands at a bench means the bench.</summary>
    internal override bool ComesLast => true;

    /// <summary>And whoever is busy beside them with a quest picks no fight.</summary>
    internal override bool IsPastime => true;

    protected override void OnStart()
    {
        base.OnStart();
        interactionType = InteractionType.COMBAT;
        _crowd = Get<TerritoryHangoutSpawner>();
        friendsThing?.SetActive(_factions.IsLeaderFriend(Gang));
        objName = "CHALLENGE_" + _crowd?.Ground?.gang.ToUpperInvariant();
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        _mayBeginAt = _notices.Running != null ? Time.Now + AfterTalk : _mayBeginAt;
        if (_crowd is not { IsSomebodyHere: true, Ground: { } ground } || _fight.IsOn || Player is not { } player)
        {
            (_isNoticed, _isHeard, _isMinded, _barring) = (false, false, false, null);
            return;
        }

        float distance = Vector3.Distance(player.Transform.Position, Transform.Position);
        Mind(player, distance, ground);
        if (distance < Noticed)
        {
            _isNoticed = _isHeard = true;
        }
        else if (_isNoticed && distance > Gone)
        {
            _isNoticed = false;
            _talks.SayFresh(TalkOf(ground), "leaves", days: SaidLately.LongRest);
        }
        else if (!_isHeard && distance < Overheard)
        {
            _isHeard = true;
            _talks.SayFresh(TalkOf(ground), "work_" + ground.id, days: SaidLately.LongRest);
        }
    }

    protected override bool IsOpen() => base.IsOpen() && _crowd is { IsSomebodyHere: true } && !_fight.IsOn && Time.Now >= _mayBeginAt;

    protected override bool Act()
    {
        if (_crowd is not { Ground: { } ground } crowd || _spawner.Database is not { } table)
        {
            return false;
        }

        CharacterFaction gang = Gang;
        List<EnemyAI> opponents = [];
        foreach ((string who, AmbientNPC body) in crowd.Members)
        {
            if (table.entries.Find(row => row.characterStats?.characterId == who) is { } row && _fight.Bring(row, body.Transform.Position, body.Transform.Yaw) is { } opponent)
            {
                opponents.Add(opponent);
            }
        }

        crowd.DespawnAll();
        string map = GangHangoutManager.IsHeadquarters(ground) ? GangRankDifficultyMap.HomeKey : GangRankDifficultyMap.StreetKey;
        Say(ground, _wardrobe.WornColours == gang ? "colours" : _factions.FeelingOf(gang) == GangFeeling.Friend && Host.ShowChance.Happens(0.5f) ? "friend" : "begins_" + ground.id);
        return _fight.Begin(gang, map, opponents, outcome => End(ground, gang, outcome));
    }

    private CharacterFaction Gang => GangFactionMap.ToFaction(_crowd?.Ground?.gang ?? "");

    /// <summary>Once each time that he comes by. Nobody steps before a motorcycle.</summary>
    private void Mind(PlayerManager player, float distance, TownPlaces.Ground ground)
    {
        if (distance > Gone)
        {
            _barring?.LetPass();
            (_isMinded, _barring) = (false, null);
        }
        else if (!_isMinded && distance < Minded && Nearest(player.Transform.Position) is { } nearest)
        {
            _isMinded = true;
            GangFeeling feeling = _factions.FeelingOf(Gang);
            if (feeling == GangFeeling.Friend)
            {
                nearest.Greet();
                _talks.SayFresh(TalkOf(ground), "greets");
            }
            else if (feeling == GangFeeling.Enemy && !player.IsRiding)
            {
                _barring = nearest;
                nearest.Bar();
                _talks.SayFresh(TalkOf(ground), "bars");
            }
        }
    }

    private AmbientNPC? Nearest(Vector3 place)
    {
        AmbientNPC? nearest = null;
        foreach ((_, AmbientNPC body) in _crowd!.Members)
        {
            if (body.IsAtLeisure && (nearest == null || Vector3.DistanceSquared(body.Transform.Position, place) < Vector3.DistanceSquared(nearest.Transform.Position, place)))
            {
                nearest = body;
            }
        }

        return nearest;
    }

    private static string TalkOf(TownPlaces.Ground ground) => "corner_" + GangFactionMap.ToFaction(ground.gang);

    private void Say(TownPlaces.Ground ground, string moment) => _talks.Say(TalkOf(ground), moment);

    /// <summary>It may be over far from here, when nothing of this corner is left but its record.</summary>
    private void End(TownPlaces.Ground ground, CharacterFaction gang, FightOutcome outcome)
    {
        _factions.NoteBrawl(gang, outcome);
        if (outcome != FightOutcome.Won)
        {
            Say(ground, outcome == FightOutcome.Lost ? "win" : "leaves");
            return;
        }

        _hangouts.DriveAway(ground);
        float share = GangHangoutManager.IsHeadquarters(ground) ? HqMultiplier : 1f;
        int points = Maths.Round(share * (GpBase + GpDifficultyStep * gangDifficultyIndex));
        _points.AddPoints(points);
        if (_players.GetComponent<Combat.Blows.PlayerStats>() is { } stats)
        {
            float experience = stats.XPToNextLevel * winXpLevelFraction;
            _uiRegistry.ShowLeaderboardToast(Host.Texts.Get("FIGHT_WORTH_CORNER", values: [Maths.Round(experience), points]), true);
            stats.GainXp(experience);
        }

        _quests.OnGangFightWon();
        Say(ground, "beaten");
        Host.Routines.After(null, BeforeBoard, () =>
        {
            if (!_game.IsLoading && !_game.IsInteractionLocked)
            {
                _screens.Open(Screens.Boards, LeaderboardKind.Gang);
            }
        });
    }
}
