/*
 * Keeps one challenger at a time waiting on a gang's ground near the player, and turns an accepted
 * offer into a sparring match. OnFrame picks the ground, lets Send place a body with an offer
 * beside it, and calls Forget once the player is far away, or the match is over and the body out
 * of sight. Confirming the offer runs Accept, which starts the match and passes End to be told of
 * its outcome. The ground, the challenger and the two flags belong to one visit, so Forget resets
 * them together.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Gangs;
using Corvane.Game.Gangs.Boards;
using Corvane.Game.Gangs.Territories;
using Corvane.Game.Player;
using Corvane.Game.Save;
using Corvane.Game.Talk;
using Corvane.Game.Town;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Friends.Sparring;

/// <summary>On the ground of some gangs somebody may want a round with the player: by the rules of friends, and only if he does too.</summary>
public sealed class SparringChallengeOrchestrator : Component
{
    private const double BetweenLooks = 0.5;
    /// <summary>
    /// Left is larger than Approaching so that nobody comes and goes at the edge: at 50 metres a
    /// ground already chosen is kept, but a new one isn't taken up.
    /// </summary>
    private const float Approaching = 42f, Left = 60f, Speaking = 6f, Around = 4f;

    /// <summary>Seconds in which somebody comes whom one can't help seeing.</summary>
    private const float Appearing = 1.5f;

    /// <summary>Whose ground it is.</summary>
    public List<CharacterFaction> gangs = [];
    /// <summary>
    /// Its copy must carry a PersonFigure and an AmbientNPC, as Send relies on both.
    /// </summary>
    public Template? figurantTemplate;
    public AmbientFigurantConfigSO? figurantConfig;

    [Inject] private TownScenes _town = null!;
    [Inject] private TimeManager _time = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private Screens _screens = null!;
    [Inject] private GangHangoutManager _hangouts = null!;
    [Inject] private SaveSystemManager _saves = null!;
    [Inject] private SparringServiceImpl _slots = null!;
    [Inject] private SparringController _sparring = null!;
    [Inject] private EnemySpawner _spawner = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private Sight _sight = null!;

    /// <summary>
    /// Once set it stays until Forget, so no other ground is looked for meanwhile.
    /// </summary>
    private TownPlaces.Ground? _near;
    private (EnemyEntry Who, AmbientNPC Body, ChallengeOffer Offer)? _challenger;
    private bool _hasSpoken, _isOver;
    private double _nextLook;

    /// <summary>Who waits for the player now, if anybody does.</summary>
    public string Challenger => _challenger?.Who.characterStats?.characterId ?? "";

    /// <summary>Lets somebody of a gang wait on its ground, whatever was today.</summary>
    public bool Call(CharacterFaction gang)
    {
        // The former challenger has to go first, since Send overwrites the only reference to his
        // body and offer. Combat, the hangout and the list of gangs aren't asked here, but OnFrame
        // still clears whoever waits more than Left from the player.
        Forget();
        _near = _town.Places.gangs.Find(ground => ground.id.Length == 0 && GangFactionMap.ToFaction(ground.gang) == gang);
        return _near != null && Send(_near, gang);
    }

    protected override void OnWake()
    {
        _saves.OnReloadFromSave += Forget;
        _game.OnSwitchScene += Forget;
    }

    protected override void OnDestroy()
    {
        _saves.OnReloadFromSave -= Forget;
        _game.OnSwitchScene -= Forget;
        Forget();
    }

    protected override void OnFrame()
    {
        // The next look is set only after these checks, so while the game loads they are repeated
        // every frame.
        if (Time.Now < _nextLook || _game.IsLoading || _players.PlayerTransform is not { } player)
        {
            return;
        }

        _nextLook = Time.Now + BetweenLooks;
        _near ??= GroundNear(player.Position);
        if (_near == null)
        {
            return;
        }

        // Whoever has come too early needn't go away first.
        if (_challenger == null && _fights.GetCurrentCombatState() == CombatModeState.Normal && _hangouts.IsAnybodyAt(_near))
        {
            Send(_near, GangFactionMap.ToFaction(_near.gang));
        }

        float distance = Vector3.Distance(_near.position, player.Position);
        // During a match nothing is cleared, however far the two get, because the fight still uses
        // the body.
        if (_sparring.State == SparringState.Idle && (distance > Left || (_isOver && _challenger is { } done && !_sight.Sees(done.Body.Transform.Position))))
        {
            Forget();
        }
        else if (!_hasSpoken && _challenger is { } challenger && distance < Speaking && _fights.GetCurrentCombatState() == CombatModeState.Normal)
        {
            // Set before he speaks, so that he says it once per visit and not at every look.
            _hasSpoken = true;
            _talks.Say("challenge_" + challenger.Who.gang, "challenge");
        }
    }

    private TownPlaces.Ground? GroundNear(Vector3 place)
    {
        foreach (TownPlaces.Ground ground in _town.Places.gangs)
        {
            // Squares are compared to save a root: 42 metres become 1764. The first match in the
            // list wins, not the nearest.
            if (Vector3.DistanceSquared(ground.position, place) < Approaching * Approaching && gangs.Contains(GangFactionMap.ToFaction(ground.gang)))
            {
                return ground;
            }
        }

        return null;
    }

    private bool Send(TownPlaces.Ground ground, CharacterFaction gang)
    {
        List<EnemyEntry> issuers = (_spawner.Database?.GetByGang(gang) ?? []).FindAll(static row => row is { isChallengeIssuer: true, characterStats: not null });
        if (issuers.Count == 0 || figurantTemplate == null || figurantConfig == null)
        {
            return false;
        }

        // The day chooses, so the same one waits all day: with three issuers, day 7 gives 7 % 3 =
        // 1, the second of them.
        EnemyEntry who = issuers[_time.CurrentDay % issuers.Count];
        Vector3 place = Host.Navigation.Nearest(ground.position, 3f, out Vector3 found) ? found : ground.position;
        float yaw = _players.PlayerTransform is { } player ? Maths.Yaw(player.Position - place) : 0f;
        // Copied inactive, so that he already has his name and person when he is switched on.
        SceneObject body = World.Copy(figurantTemplate, null, place, Maths.Turn(yaw), active: false);
        body.Name = who.DisplayName;
        World.MoveToScene(body, World.Persistent);
        body.Get<PersonFigure>()!.Person = who.characterStats!.characterId;
        body.SetActive(true);
        AmbientNPC person = body.Get<AmbientNPC>()!;
        person.SpawnStandingIdle(place, Maths.Turn(yaw), figurantConfig);
        person.Appear(_sight.Sees(place) ? Appearing : 0f);
        World.Find<FigurantPool>()?.Join(person);
        var offer = Interaction.Interactable.Place<ChallengeOffer>(World.Persistent, "Challenge", place, yaw, offer =>
        {
            offer.Get<BoxCollider>()!.Size = new Vector3(Around, 2f, Around);
            offer.objName = who.DisplayName;
            offer.Accepted = () => Accept(who, person);
        });
        _challenger = (who, person, offer);
        return true;
    }

    private void Accept(EnemyEntry who, AmbientNPC body)
    {
        // The question may still be open when Forget has destroyed the body, hence the second
        // check.
        if (!_slots.CanAcceptChallenge || !body.IsAlive())
        {
            return;
        }

        var opponent = new NPCDataSO { npcId = who.characterStats!.characterId, npcName = who.DisplayName, sparringStats = who.characterStats };
        // The slot and the day's count are touched only after the match has really begun.
        if (!_sparring.StartMatch(opponent, body.Transform, End))
        {
            return;
        }

        World.Find<FigurantPool>()?.Leave(body);
        _slots.ConsumeSlot();
        if (_challenger is { } challenger)
        {
            challenger.Offer.Object.SetActive(false);
        }

        // The right side is read before either field is written: two challenges on day 4 and one
        // on day 5 leave a count of 1, the next on day 5 makes it 2.
        if (_saves.GetSaveData()?.Daily is { } daily)
        {
            (daily.challengeDay, daily.challenges) = (_time.CurrentDay, daily.challengeDay == _time.CurrentDay ? daily.challenges + 1 : 1);
        }
    }

    private void End(SparringOutcome? outcome)
    {
        // Set without an outcome too, so the body is cleared either way; only the board needs a
        // result.
        _isOver = true;
        if (outcome != null && !_game.IsLoading)
        {
            _screens.Open(Screens.Boards, LeaderboardKind.Individual);
        }
    }

    private void Forget()
    {
        if (_challenger is { } challenger)
        {
            World.Find<FigurantPool>()?.Leave(challenger.Body);
            // Body and offer are checked one by one, since either may be gone already.
            if (challenger.Body.IsAlive())
            {
                challenger.Body.Object.Destroy();
            }

            if (challenger.Offer.IsAlive())
            {
                challenger.Offer.Object.Destroy();
            }
        }

        (_challenger, _near, _hasSpoken, _isOver) = (null, null, false, false);
    }
}
