/*
 * Turns events and changes of state in the game into notes of which sounds are due. The
 * constructor subscribes to services that raise events; Watch compares the current state with what
 * earlier frames left in the fields, and hooks fighters, walkers, minigames and the player as they
 * turn up in the world. Everything ends in the _note callback, either directly with a time window
 * or through Note, which means right now.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Feel;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Economy;
using Corvane.Game.Fighters.Bosses;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Gangs.Brawls;
using Corvane.Game.Minigames.Race;
using Corvane.Game.Minigames.Ring;
using Corvane.Game.Minigames.Till;
using Corvane.Game.Player;
using Corvane.Game.Quests;
using Corvane.Game.Talk;
using Corvane.Game.Things;
using Corvane.Game.Town;
using Corvane.Game.UI.Goods;
using Corvane.Game.Vehicles;

namespace Corvane.Play.Listening;

/// <summary>
/// Watches the game itself, not its sounds, for what somebody sees and therefore wants to hear. Whoever builds something new
/// adds a line: what happens, and the beginnings of the names of the sounds that belong to it.
/// </summary>
internal sealed class Happenings
{
    private const float OnGround = 0.4f, StepsFrom = 7f, SwingBefore = 0.13f, LongestBlow = 0.12f, CryAfter = 0.05f;

    private static readonly string[] s_blows = ["Punch", "Kick", "LadleHit", "StaffHit", "Block", "Parry", "ShieldBreak"];
    private static readonly string[] s_swings = ["Woosh", "BoxingSwing", "StaffTurn", "LadleScoop"];
    private static readonly string[] s_cries = ["Hurt", "GirlGrunt"];

    private readonly Host _host;
    private readonly Action<string, float, float, string[]> _note;
    private readonly GameManager _game;
    private readonly TownScenes _town;
    private readonly DialogueNotices _notices;
    /// <summary>
    /// Also the record of who is already subscribed to, as _walkers is for clip players.
    /// </summary>
    private readonly HashSet<CharacterCombat> _fighters = [];
    private readonly Dictionary<FighterBody, bool> _lying = [];
    private readonly HashSet<ClipPlayer> _walkers = [];
    /// <summary>
    /// Filled by a search and emptied again after it, so that the list is reused; _foundWalkers
    /// works alike.
    /// </summary>
    private readonly List<CharacterCombat> _found = [];
    private readonly List<ClipPlayer> _foundWalkers = [];
    private AmountButton? _shop;
    private CashierShift? _shift;
    private RunningRaceManager? _race;
    private BoxingFighter? _boxer;
    private int _given, _served, _rights;
    private PlayerManager? _player;
    private int _gold, _things, _frames;
    private bool _isGuarding, _isInDoor, _hasMessage;

    /// <param name="note">Takes what happened, from when until when its sound is due, in seconds from now, and how that may be called.</param>
    public Happenings(Host host, Action<string, float, float, string[]> note)
    {
        (_host, _note) = (host, note);
        _game = host.Services.Resolve<GameManager>()!;
        _town = host.Services.Resolve<TownScenes>()!;
        _notices = host.Services.Resolve<DialogueNotices>()!;
        QuestManager quests = host.Services.Resolve<QuestManager>()!;
        quests.OnObjectiveUpdated += (quest, step) => OnStep(quests, quest, step);
        host.Services.Resolve<Talks>()!.Liked += (_, amount) => Note(amount > 0 ? "friend is pleased" : "friend is hurt", "ButtonPop", "ui_error");
        host.Services.Resolve<PhoneMessageService>()!.OnMessageReceived += _ => _hasMessage = true;
        Talks talks = host.Services.Resolve<Talks>()!;
        talks.Said += _ =>
        {
            if (talks.SaidFrom != null)
            {
                Note("call from somewhere", "Talk");
            }
        };
        host.Services.Resolve<MotorcycleManager>()!.OnMountedChanged += isMounted =>
        {
            if (isMounted)
            {
                Note("motorcycle starts", "Motor");
            }
        };
        InventoryManager things = host.Services.Resolve<InventoryManager>()!;
        things.Changed += () =>
        {
            int count = things.GetOwnedItems().Count;
            // During loading the count is only stored: a restored inventory makes no note, and the
            // next piece is still compared with the right number.
            if (count > _things && !_game.IsLoading)
            {
                Note("thing taken", "Cloth", "Buy");
            }

            _things = count;
        };
        host.Services.Resolve<MoneyManager>()!.OnGoldUpdated += gold =>
        {
            // A fall from 100 to 80 is silent but stored, so 90 afterwards counts as money
            // received.
            if (gold > _gold && !_game.IsLoading)
            {
                Note("money received", "Coin", "Shutter");
            }

            _gold = gold;
        };
        BrawlManager brawls = host.Services.Resolve<BrawlManager>()!;
        brawls.BrawlEnded += () =>
        {
            // A brawl that ends with enemies left gets no applause.
            if (brawls.GetRemainingEnemyCount() == 0)
            {
                Note("a whole yard claps", "Cheer");
            }
        };
        _game.OnBeforeSwitchScene += scene =>
        {
            // A door is passed when just one of the two scenes belongs to the town; a main menu on
            // either side rules it out. The answer is kept for the end of loading.
            _isInDoor = _game.CurrentScene is { IsMainMenu: false } place && !scene.IsMainMenu && _town.Has(place.sceneName) != _town.Has(scene.sceneName);
            if (_isInDoor)
            {
                Note("door opens", "DoorOpen");
            }
        };
        _game.OnLoadingComplete += () =>
        {
            if (_isInDoor)
            {
                Note("door closes", "DoorClose");
            }

            // Cleared so that a later load without a door doesn't close one.
            _isInDoor = false;
        };
    }

    /// <summary>Called after each frame.</summary>
    public void Watch()
    {
        // The search runs on the first call and every twentieth after it, so a newcomer may stay
        // unhooked for up to 19 frames.
        if (_frames++ % 20 == 0)
        {
            MeetFighters();
            MeetWalkers();
        }

        if (_shop == null && _host.World.Find<AmountButton>() is { } shop)
        {
            _shop = shop;
            shop.Changed += _ => Note("another amount in the shop", "ui_move");
        }

        // A flag and not a count: several messages that arrive while news has to wait end in a
        // single note.
        if (_hasMessage && _game is { IsLoading: false, CurrentScene.IsMainMenu: false } && _notices.MayTellNews)
        {
            // Until then the phone keeps still.
            _hasMessage = false;
            Note("friend's message", "Message");
        }

        WatchMinigames();
        // The collision handler is added when the player found differs from the remembered one;
        // with none found the field becomes null and nothing is hooked.
        if (_player != _host.World.Find<PlayerManager>())
        {
            _player = _host.World.Find<PlayerManager>();
            _player?.OnCharacterControllerHit += contact =>
            {
                // Before he pushes it, it stands.
                if (contact.Collider.Body is { IsKinematic: false } loose && contact.Direction.Y >= -0.3f && loose.Velocity.Length() < 0.4f)
                {
                    // A direction with Y below -0.3 points down too steeply to count, and a body
                    // already moving at 0.4 or more is left out, so one push doesn't go on making
                    // notes.
                    Note("chair run over", "Drop");
                }
            };
        }

        bool isGuarding = _host.World.Find<PlayerGuard>() is { IsGuarding: true };
        // Only the change from lowered to raised is noted; a guard held for 100 frames gives one
        // note.
        if (isGuarding && !_isGuarding)
        {
            Note("guard raised", "Cloth");
        }

        _isGuarding = isGuarding;
        foreach (CharacterCombat fighter in _fighters)
        {
            if (fighter.IsAlive() && fighter.Get<FighterBody>() is { } body && fighter.Get<ClipPlayer>() is { } clips)
            {
                // Being down, or part of a pair, isn't yet lying: the hips must also be less than
                // 0.4 above the fighter's own position.
                bool isDown = body.IsDown || body.Pair != null, lies = isDown && clips.SocketOf(Bone.Hips).Transform.Position.Y - fighter.Transform.Position.Y < OnGround;
                if (lies && !_lying.GetValueOrDefault(body))
                {
                    Note("body meets the ground", "Drop");
                }

                // Once landed, a body counts as landed for as long as it is down, even if its hips
                // rise above 0.4 again. Getting up clears this, so the next fall is noted afresh.
                _lying[body] = isDown && (lies || _lying.GetValueOrDefault(body));
            }
        }
    }

    private void WatchMinigames()
    {
        CashierShift? shift = _host.World.Find<CashierMiniGameUI>()?.Shift;
        // Figures are compared only within the same shift; a new one just sets the starting values
        // below.
        if (shift != null && shift == _shift)
        {
            if (shift.Given > _given)
            {
                Note("money laid in the dish", "Coin");
            }

            if (shift.Served > _served)
            {
                // Served rises with either outcome, and Rights tells them apart: Served from 2 to
                // 3 with Rights still at 2 is wrong change.
                Note(shift.Rights > _rights ? "right change" : "wrong change", "TillOpen", "Wrong");
            }
        }

        (_shift, _given, _served, _rights) = (shift, shift?.Given ?? 0, shift?.Served ?? 0, shift?.Rights ?? 0);
        // A remembered race that is still alive is not hooked again, otherwise its start would be
        // noted twice.
        if (!_race.IsAlive() && _host.World.Find<RunningRaceManager>() is { } race)
        {
            _race = race;
            race.OnRaceStarted += () => Note("race begins", "RaceGo");
            race.OnRaceFinished += (_, _) => Note("race is over", "Cheer", "Booing");
        }

        // One new enemy hooks both sides, so his Opponent must be set by now. Finding the same
        // boxer again adds nothing.
        if (_host.World.Find<BoxingArenaController>()?.Enemy is { } boxer && boxer != _boxer)
        {
            _boxer = boxer;
            boxer.OnPunched += NoteBlow;
            boxer.Opponent!.OnPunched += NoteBlow;
        }
    }

    /// <summary>
    /// A landed or blocked blow should sound like a blow, any other outcome like a swing through
    /// the air.
    /// </summary>
    private void NoteBlow(BoxingFighter victim, BoxingMove blow, BoxingOutcome outcome) =>
        Note($"{blow} in the ring: {outcome}", outcome is BoxingOutcome.Landed or BoxingOutcome.Blocked ? s_blows : s_swings);

    private void Note(string what, params string[] sounds) => _note(what, 0f, 0f, sounds);

    private void OnStep(QuestManager quests, string quest, string step)
    {
        // A step counts as finished when it is completed, but also when it can't be found any
        // more, for instance because its quest has left the active list.
        if (quests.GetActiveQuests().FirstOrDefault(active => active.questId == quest)?.objectives.Find(objective => objective.objectiveId == step) is null or { isCompleted: true })
        {
            Note("finished step", "ObjectiveReveal", "RewardReveal", "VictoryOpen");
        }
    }

    private void MeetFighters()
    {
        _fighters.RemoveWhere(static fighter => !fighter.IsAlive());
        _host.World.FindAll(_found);
        foreach (CharacterCombat fighter in _found)
        {
            if (_fighters.Add(fighter))
            {
                // Reached only when the set didn't hold him yet; a second subscription would
                // double each of his blows.
                fighter.OnHitContactConfirmed += contact => OnBlow(fighter, contact);
            }
        }

        _found.Clear();
    }

    private void OnBlow(CharacterCombat fighter, HitContactData contact)
    {
        Note("blow lands", s_blows);
        // The swing comes before the contact, so its window lies in the past: from 0.25 to 0.13
        // seconds ago, as 0.13 + 0.12 = 0.25. The player's own blows get no such note.
        if (fighter is not PlayerCombat)
        {
            // Some blows go on for a while, and meet whoever gets in their way.
            _note("opponent's swing", -SwingBefore - LongestBlow, -SwingBefore, s_swings);
        }
        else if (contact.Power == HitPower.Strong && contact.TargetTransform.Object.GetAbove<EnemyAI>() is { } victim)
        {
            // A boss with a hurt key of his own is expected to cry with that one, other enemies
            // with one of the shared cries.
            _note("cry after a strong blow", CryAfter, CryAfter, victim is BossAI { hurtSFXKey: { Length: > 0 } own } ? [own] : s_cries);
        }
    }

    private void MeetWalkers()
    {
        _walkers.RemoveWhere(static walker => !walker.IsAlive());
        _host.World.FindAll(_foundWalkers);
        foreach (ClipPlayer walker in _foundWalkers)
        {
            // The player's own clip player joins the set too, but gets no handler, since only
            // other people's steps are of interest.
            if (_walkers.Add(walker) && walker.Get<PlayerManager>() == null)
            {
                walker.Marked += mark =>
                {
                    // The walker must be within 7 of both the player and the listener, because the
                    // two may stand apart; marks with a weight of 0.5 or less are passed over.
                    if (mark.Name.StartsWith("step", StringComparison.Ordinal) && mark.Weight > 0.5f && _player.IsAlive() && _host.Sound.Listener is { } ears
                        && Vector3.Distance(walker.Transform.Position, _player.Transform.Position) < StepsFrom
                        && Vector3.Distance(walker.Transform.Position, ears.Transform.Position) < StepsFrom)
                    {
                        Note("somebody else's step", "Step_");
                    }
                };
            }
        }

        _foundWalkers.Clear();
    }
}
