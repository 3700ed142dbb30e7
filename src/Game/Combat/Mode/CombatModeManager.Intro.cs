/*
 * Stages the opening of a fight that an enemy starts: it gathers the challengers, holds the
 * player, covers the screen, puts people in place and shows both sides in turn. StartCombatIntro
 * runs PlayIntro, whose finally block calls EndIntro to give back what was held; BeginFight then
 * sends the enemies in. Combat mode is normally entered during the pictures, so that the stance is
 * seen, and BeginFight enters it only if that has not happened. Anyone may die or vanish during a
 * wait, so the steps ask for Challenger and MayGoOn again and again.
 */
using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Interface;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Talk;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Combat.Mode;

/// <content>How a fight begins that somebody else wanted: face to face, a few pictures, and it starts. One press cuts it short.</content>
public sealed partial class CombatModeManager
{
    private const string IntroHold = "CombatIntro";
    private const float LongestWords = 2f, Look = 0.1f;
    private const float CoverTime = 0.3f, BehindCover = 0.1f;
    private const float FaceOffDistance = 2.5f, CompanyDistance = 4f, LeastAside = 20f, MostAside = 40f;
    private const float InPicture = 12f, FriendDistance = 1.5f, FriendsApart = 0.9f;

    /// <summary>Covers everything while people are put in their places.</summary>
    public Group? introCover;

    /// <summary>Seconds in which both are seen, then the opponent, then the player's own face.</summary>
    public float faceOffDuration = 1.2f;
    public float combatIntroDuration = 2f;
    public float playerCloseUpDuration = 0.8f;
    public string enemyIntroSFX = "EnemyIntro";
    public string playerIntroSFX = "PlayerIntro";

    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private EnemyAIManager _enemies = null!;
    [Inject] private EnemySpawner _spawner = null!;

    /// <summary>
    /// The order counts: the first one still standing is the main opponent. EndIntro and BeginFight
    /// read the list after the pictures, so it is refilled only when a new opening starts.
    /// </summary>
    private readonly List<EnemyAI> _challengers = [];
    private Routine? _intro;
    private PlayerManager? _challenged;
    private IntroPictures? _pictures;
    private bool _isIntroSkipped;

    public bool IsInCombatIntro { get; private set; }

    /// <summary>The opening itself runs here: whoever waits for it may go at any time.</summary>
    public IEnumerator StartCombatIntro(SceneObject player, EnemyAI enemy, IReadOnlyList<EnemyAI>? otherEnemies, bool repositionCharacters)
    {
        // A second call waits for the running opening and then adds its enemies to the fight; its
        // wish to reposition is not looked at.
        if (IsInCombatIntro)
        {
            // They join the fight that begins there.
            yield return _intro;
            Join(enemy);
            foreach (EnemyAI other in otherEnemies ?? [])
            {
                Join(other);
            }
        }
        else if (player.Get<PlayerManager>() is { } challenged)
        {
            _challengers.Clear();
            _challengers.Add(enemy);
            _challengers.AddRange(otherEnemies ?? []);
            _intro = Run(PlayIntro(challenged, repositionCharacters));
            yield return _intro;
        }
    }

    /// <summary>
    /// Asked anew after each wait, since an enemy may be removed, switched off or killed meanwhile.
    /// </summary>
    private static bool IsStanding(EnemyAI enemy) => enemy.IsAlive() && enemy.IsActiveAndEnabled && enemy.CurrentState != EnemyAI.State.Dead;

    private static void Join(EnemyAI enemy)
    {
        if (IsStanding(enemy))
        {
            enemy.EnterCombatModeFunction(false);
        }
    }

    private IEnumerator PlayIntro(PlayerManager player, bool repositions)
    {
        (IsInCombatIntro, _isIntroSkipped, _challenged) = (true, false, player);
        try
        {
            // The hold and the interaction lock share one key, and EndIntro must release both with
            // the same one.
            player.Hold(IntroHold);
            _game.PushInteractionLock(IntroHold);
            _uiRegistry.ShowPlayerHUD(false);
            combatCanvas?.SetActive(false);
            _challengers.ForEach(static enemy => enemy.AwaitFight());
            // The screen has to be covered fully before anybody is moved, or the jump would be
            // seen.
            yield return Cover(1f);
            if (repositions && Challenger() is { } main && player.IsAlive())
            {
                FaceOff(player, main);
            }

            yield return Wait.Seconds(BehindCover);
            yield return ShowPictures(player);
        }
        finally
        {
            EndIntro();
        }

        // Stands outside the finally block: an opening that breaks off with an exception is tidied
        // up but starts no fight.
        BeginFight();
    }

    private IEnumerator ShowPictures(PlayerManager player)
    {
        // With either of the two gone there are no pictures; EndIntro then takes the cover away.
        if (Challenger() is not { } enemy || !player.IsAlive())
        {
            yield break;
        }

        _pictures ??= new IntroPictures(this);
        // Begin comes before the moves below, which all use Side, and they come before the cover
        // lifts.
        _pictures.Begin(player.Object, enemy.Object);
        World.Find<FigurantPool>()?.MakeRoom([player.Transform.Position, enemy.Transform.Position], _pictures.Side);
        SendFriendsBehind(player, enemy, _pictures.Side);
        SendCompanyBeyond(player.Transform.Position, enemy, _pictures.Side);
        _pictures.ShowBoth();
        yield return Cover(0f);
        // A player who already fights keeps his stance. Otherwise the entry runs beside the
        // pictures, and shows no combat display while IsInCombatIntro holds.
        if (IsPeaceful)
        {
            _audio.PlaySFX(playerIntroSFX);
            Enter(hasBanner: true, skipStanceIn: false);
        }

        // What was pressed before there was anything to skip meant something else.
        player.Input.fire = player.Input.specialAttack = false;
        yield return Hold(player, enemy, faceOffDuration);
        if (MayGoOn(player, enemy))
        {
            _audio.PlaySFX(enemy.combatIntroSFX.Length > 0 ? enemy.combatIntroSFX : enemyIntroSFX);
            _pictures.ShowOpponent();
            // The longer one counts: with 2 seconds set and an animation of 3.4, the opponent is
            // seen for 3.4.
            yield return Hold(player, enemy, MathF.Max(combatIntroDuration, enemy.PlayIntroAnimation()));
            // Gives words still being read up to about 2 seconds more, looking again every 0.1, so
            // the picture changes soon after they are gone.
            for (float waited = 0f; waited < LongestWords && World.Find<CallsUI>() is { IsBeingRead: true } && MayGoOn(player, enemy); waited += Look)
            {
                // Nobody else's face is seen over his words.
                yield return Hold(player, enemy, Look);
            }
        }

        if (MayGoOn(player, enemy))
        {
            _pictures.ShowPlayer();
            yield return Hold(player, enemy, playerCloseUpDuration);
        }
    }

    /// <summary>Friends have his back, and hide neither of the two.</summary>
    private void SendFriendsBehind(PlayerManager player, EnemyAI enemy, Vector3 side)
    {
        // Points from the opponent through the player, level with the ground: the room behind his
        // back.
        Vector3 feet = player.Transform.Position, back = Maths.Normalize(Maths.Level(feet - enemy.Transform.Position));
        IReadOnlyList<BaseCharacterAI> friends = _enemies.GetActiveAllies();
        for (int i = 0; i < friends.Count; i++)
        {
            if (Vector3.Distance(friends[i].Transform.Position, feet) < InPicture)
            {
                // Among parked motorcycles the nearest free place may be right before the lens.
                Vector3 place = feet;
                // Tried in this order: behind him and away from side, straight away from side,
                // then towards the opponent but still away from side. If none passes the test
                // below, the last place found is taken.
                foreach (Vector3 way in (ReadOnlySpan<Vector3>)[back - side, -side, -back - side])
                {
                    // Friends line up further out by their index: 1.5, 2.4, 3.3. One who is too
                    // far away to be moved still uses up his step.
                    place = _spawner.FindPlace(feet, Maths.Normalize(way), FriendDistance + (FriendsApart * i));
                    // Zero or less means the place does not lie on the side given by the pictures.
                    if (Vector3.Dot(place - feet, side) <= 0f)
                    {
                        break;
                    }
                }

                friends[i].PutAt(place, Maths.Yaw(enemy.Transform.Position - place));
            }
        }
    }

    /// <summary>Those who came with him, or only look on, stand beyond the two and on his side: nobody fills the lens, or looks over the player's shoulder.</summary>
    private void SendCompanyBeyond(Vector3 feet, EnemyAI challenger, Vector3 side)
    {
        Vector3 ahead = Maths.Normalize(Maths.Level(challenger.Transform.Position - feet));
        IReadOnlyList<EnemyAI> all = _enemies.GetActiveEnemies();
        for (int i = 0; i < all.Count; i++)
        {
            Vector3 way = Maths.Level(all[i].Transform.Position - feet);
            // How far he stands out towards side, and how far behind the player; zero for
            // whichever does not apply.
            float before = MathF.Max(0f, Vector3.Dot(way, side)), behind = MathF.Max(0f, -Vector3.Dot(way, ahead));
            if (all[i] != challenger && IsStanding(all[i]) && before + behind > 0f && way.Length() < InPicture)
            {
                // Taking off twice the excess mirrors him. With side and ahead at right angles,
                // somebody 3 towards side and 1 behind goes to 3 away from side and 1 ahead, at
                // the same distance as before.
                Vector3 place = _spawner.FindPlace(feet, Maths.Normalize(way - side * (2f * before) + ahead * (2f * behind)), way.Length());
                all[i].PutAt(place, Maths.Yaw(feet - place));
            }
        }
    }

    private bool MayGoOn(PlayerManager player, EnemyAI enemy) => !_isIntroSkipped && player.IsAlive() && IsStanding(enemy);

    private IEnumerator Hold(PlayerManager player, EnemyAI enemy, float seconds)
    {
        for (float elapsed = 0f; elapsed < seconds && MayGoOn(player, enemy); elapsed += Time.FrameTime)
        {
            // The loop is entered only while the flag is false, so a press is never overwritten.
            // It stays set and makes the later holds end at once, too.
            _isIntroSkipped = player.Input.fire || player.Input.specialAttack;
            if (!_isIntroSkipped)
            {
                yield return null;
            }
        }
    }

    /// <summary>The first of them who is still there.</summary>
    private EnemyAI? Challenger() => _challengers.Find(IsStanding);

    private void FaceOff(PlayerManager player, EnemyAI main)
    {
        Vector3 feet = player.Transform.Position;
        foreach (EnemyAI enemy in _challengers)
        {
            if (!IsStanding(enemy))
            {
                continue;
            }

            Vector3 way = Maths.Normalize(Maths.Level(enemy.Transform.Position - feet));
            // An enemy on the very spot of the player gives no direction; he is then put where the
            // player looks.
            way = way == Vector3.Zero ? player.Transform.Forward : way;
            // The main opponent keeps his direction at 2.5. The others are turned by 20 to 40 to
            // either side of their own and stand at 4, so that they do not crowd him.
            float aside = enemy == main ? 0f : Host.Chance.Between(LeastAside, MostAside) * (Host.Chance.Happens(0.5f) ? 1f : -1f);
            Vector3 place = _spawner.FindPlace(feet, Vector3.Transform(way, Maths.Turn(aside)), enemy == main ? FaceOffDistance : CompanyDistance);
            enemy.PutAt(place, Maths.Yaw(feet - place));
        }

        // Turned only after the enemies are placed, because FindPlace decides where the main one
        // really stands. The player himself keeps his spot.
        player.Teleport(feet, Maths.Turn(Maths.Yaw(main.Transform.Position - feet)));
        player.LookAhead();
    }

    private IEnumerator Cover(float alpha)
    {
        if (introCover == null)
        {
            yield break;
        }

        introCover.Object.SetActive(true);
        // Starts from the present alpha, so a cover that is half there does not jump; the way
        // takes 0.3 seconds all the same.
        float from = introCover.Alpha;
        for (float elapsed = 0f; elapsed < CoverTime; elapsed += Time.FrameTime)
        {
            introCover.Alpha = Maths.Lerp(from, alpha, elapsed / CoverTime);
            yield return null;
        }

        // The last step of the loop falls short of the goal, so it is set exactly; a cover at zero
        // is switched off.
        introCover.Alpha = alpha;
        introCover.Object.SetActive(alpha > 0f);
    }

    /// <summary>However it ended, nothing of it stays.</summary>
    private void EndIntro()
    {
        IsInCombatIntro = false;
        _pictures?.End();
        World.Find<FigurantPool>()?.OpenAll();
        if (introCover != null)
        {
            introCover.Alpha = 0f;
            introCover.Object.SetActive(false);
        }

        foreach (EnemyAI enemy in _challengers)
        {
            // Asks less than IsStanding: one who has died but still exists is released as well.
            if (enemy.IsAlive())
            {
                enemy.StopAwaitingFight();
            }
        }

        if (_challenged.IsAlive())
        {
            // The press that cut the pictures short must not turn into a blow once the hold is
            // gone.
            _challenged.ClearInputBuffer();
            _challenged.Release(IntroHold);
        }

        _game.PopInteractionLock(IntroHold);
        // The display returns unless the main menu is loaded; with no current scene it returns,
        // too.
        _uiRegistry.ShowPlayerHUD(_game.CurrentScene is not { IsMainMenu: true });
    }

    private void BeginFight()
    {
        if (Challenger() == null)
        {
            _enemies.EndFightIfOver();
            return;
        }

        _challengers.ForEach(Join);
        // The entry usually finished during the pictures and left out its display, which is made
        // up for here. If it is still in EnteringCombat, neither branch applies: it shows the
        // display itself when it gets through, as IsInCombatIntro is false by now.
        if (_state == CombatModeState.InCombat)
        {
            ShowCombatUI(hasBanner: true);
        }
        else if (IsPeaceful)
        {
            Enter(hasBanner: true, skipStanceIn: true);
        }
    }
}
