using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Game.Characters;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Bosses;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;
using Corvane.Game.Talk;

namespace Corvane.Game.Quests.World;

/// <summary>
/// A quest's fight. Its people stand there, and begin when their step is open and the player comes. Where somebody has to be
/// brought through, or some time has to pass, others come after those who have fallen, until that is done.
/// </summary>
public sealed partial class QuestObject : StepPart
{
    private const float SecondsBetween = 0.25f;

    /// <summary>How near the player has to come, and how long the next ones take when the fallen weren't enough.</summary>
    private const float BeginsWithin = 11f, SecondsToNext = 4f, NearPlace = 25f;

    private const float SecondsToRead = 8f;

    /// <summary>Whoever strikes out before them waits no longer than this.</summary>
    private const double SecondsToSee = 1.0;

    /// <summary>From so near those who stroll about begin.</summary>
    private const float NoticesWithin = 10f;

    /// <summary>A fight wanders. Whoever has the next round comes to where the last one ended.</summary>
    private const float NextComesWithin = 24f;

    /// <summary>Nobody appears so near the player, but so far before him.</summary>
    private const float InHisWay = 1.2f, FaceToFace = 2.4f;

    /// <summary>The share of his health that somebody has at least who has won.</summary>
    private const float AfterFight = 0.6f;

    [Inject] private GameManager _game = null!;
    [Inject] private IPlayerService _players = null!;
    [Inject] private ICombatModeService _fights = null!;
    [Inject] private EnemySpawner _spawner = null!;
    [Inject] private EnemyAIManager _enemies = null!;
    [Inject] private DialogueNotices _notices = null!;
    [Inject] private Talks _talks = null!;
    [Inject] private QuestManager _quests = null!;
    [Inject] private UserInterface _interface = null!;

    private readonly List<EnemyAI> _spawnedEnemies = [];
    private readonly List<QuestPerson> _people = [];
    private double _looked, _lastSeen;
    private double? _openSince;
    private bool _hasReadEnough;
    private int _standing, _next;

    /// <summary>Nobody of them can come, so nobody asks again.</summary>
    private bool _isSpent;
    private bool _isShown;

    /// <summary>The scene before the fight is over, so it doesn't wait for the player to come nearer.</summary>
    private bool _isDue;
    private Routine? _opening;

    /// <summary>Nobody runs away from a fight that is going on.</summary>
    public override bool MayLeave => !IsJustWon && (CountExistingSpawnedEnemies() == 0 || !_fights.IsCombatModeEnabled);

    public override Transform? Target => _spawnedEnemies.Find(static enemy => IsStanding(enemy))?.Transform;

    /// <summary>Begins the fight, the first time face to face: with their leader, if he is there.</summary>
    public void StartQuest()
    {
        List<EnemyAI> standing = _spawnedEnemies.FindAll(IsStanding);
        if (_opening is { IsRunning: true } || standing.Count == 0 || _players.PlayerManager is not { IsHeldByOthers: false } player)
        {
            return;
        }

        StopLesson();
        standing = ChooseFighters(standing);
        if (standing.Count == 0)
        {
            // The last ones may have sat down without a blow.
            _enemies.EndFightIfOver();
            return;
        }

        CallLatecomers();
        if (!_isShown)
        {
            _isShown = true;
            _opening = Run(Open(player.Object, standing));
            return;
        }

        if (_round == 0)
        {
            CallStart();
        }

        standing.ForEach(static enemy => enemy.EnterCombatModeFunction(false));
        _fights.EnterCombatImmediate();
        BeginLesson();
    }

    protected override void OnEnable()
    {
        base.OnEnable();
        _quests.OnFightDue += BeginNow;
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        _quests.OnFightDue -= BeginNow;
    }

    protected override void OnStart()
    {
        bool goesOn = Step.Progress is { type: ObjectiveType.KillEnemies, isCompleted: false, current: > 0 };
        RememberBeaten(goesOn);
        SpawnEnemies(AtOnce, leavesFallen: goesOn);
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        NoteBeaten();
        WatchLesson();
        KeepFistsUp();
        _hasReadEnough |= Time.Now - _openSince > SecondsToSee && _interface.Actions[Actions.Player]["Fire"].WasPressed && _notices.Running == null && IsPlayerBefore(BeginsWithin);
        if (Time.Now - _looked < SecondsBetween || _game.IsLoading || _notices.Running != null)
        {
            return;
        }

        _looked = Time.Now;
        if (Step is not { IsOpen: true, Progress: { } step })
        {
            if (IsJustWon)
            {
                _standing = 0;
                Call("won");

                // Whoever has held out had no time to eat, and may have the next ones before him already.
                CatchBreath(Step.Progress is { type: ObjectiveType.SurviveTime } ? 1f : AfterFight);
            }

            EndEncounter(isOver: true);
            return;
        }

        _openSince ??= Time.Now;
        int standing = CountExistingSpawnedEnemies();
        if (standing > 0)
        {
            if (standing < _standing)
            {
                CallOnceADay(standing == 1 && _standing > 1 && Has("last_one") ? "last_one" : "guard_down");
            }

            _standing = standing;
            WatchRounds();
            NoteLeaders();
            RemarkOnBlows();
        }

        if (step.type is ObjectiveType.ProtectNPC or ObjectiveType.SurviveTime)
        {
            KeepUp(step, standing);
        }
        else if (standing > 0)
        {
            _lastSeen = Time.Now;
            _isDue &= !IsOn;
            if (Step.Spawn.patrols && !IsOn)
            {
                // Whoever has lost to them walks past, until he comes for them.
                for (int i = 0; i < _spawnedEnemies.Count; i++)
                {
                    _spawnedEnemies[i].detectionRange = LetsPass ? 0f : NoticesWithin;
                }
            }

            if (!IsOn && !Step.Spawn.patrols && !IsUnnoticed && !IsBetweenRounds && (_hasReadEnough || Time.Now - _openSince >= SecondsBefore) && !_fights.IsInCombatIntro && (_isDue || (IsPlayerBefore(_round > 0 ? NextComesWithin : BeginsWithin) && !LetsPass)))
            {
                StartQuest();
            }
        }
        else if (step.IsFight && Time.Now - _lastSeen > SecondsToNext)
        {
            // Some fell before it was their turn, or a defeat set the count back.
            SpawnEnemies(Math.Min(Enemies.Count, step.required - step.current));
        }
    }

    protected override void OnDestroy()
    {
        StopLesson();
        KeepFistsUp(false);
        EndEncounter(isOver: false);
        foreach (EnemyAI enemy in _spawnedEnemies)
        {
            if (IsStanding(enemy))
            {
                enemy.Object.Destroy();
            }
        }
    }

    private void BeginNow(RuntimeQuest quest) => _isDue |= quest.questId == Step.QuestId;

    private IEnumerator Open(SceneObject player, List<EnemyAI> standing)
    {
        EnemyAI first = standing.Find(static enemy => enemy.rank == EnemyRank.Boss) ?? standing[0];
        CatchBreath(first.rank == EnemyRank.Boss ? 1f : 0f);
        yield return Run(ComeIn(first));
        yield return Run(_fights.StartCombatIntro(player, first, standing.FindAll(enemy => enemy != first), repositionCharacters: true));
        CallStart();
        BeginLesson();
    }

    /// <summary>Nobody drags himself through the rest of the story, or before a leader, with his last breath.</summary>
    /// <param name="share">So much of his health he has at least from now on.</param>
    private void CatchBreath(float share)
    {
        if (_players.GetComponent<PlayerStats>() is { CurrentHealth: > 0f } stats && stats.MaxHealth * share > stats.CurrentHealth)
        {
            stats.Heal(stats.MaxHealth * share - stats.CurrentHealth, false);
        }
    }

    private static bool IsStanding(EnemyAI enemy) => enemy.IsAlive() && enemy.CurrentState != EnemyAI.State.Dead;

    /// <summary>Whether they fight already. The player may have raised his fists long before.</summary>
    private bool IsOn => _fights.IsCombatModeEnabled && _spawnedEnemies.Exists(static enemy => IsStanding(enemy) && enemy.CanPerformCombatActions());

    /// <summary>Whoever stands on the way to something else doesn't knock him down again and again.</summary>
    private bool LetsPass => _quests.GetQuest(Step.QuestId) is { LetsPass: true } quest && _quests.GetPriorityActiveQuest() != quest;

    /// <summary>After a fight he reads first what comes next.</summary>
    private float SecondsBefore => MathF.Max(Step.Spawn.secondsBeforeFight, Step.FollowsFight ? SecondsToRead : 0f);

    private int AtOnce => Step.Spawn is { protectNpcEnemyAliveCount: > 0 and var few } ? few : Enemies.Count;

    /// <summary>Whether the fight is won and nobody has said so yet, nor caught his breath.</summary>
    private bool IsJustWon => _standing > 0 && Step.IsDone;

    /// <summary>He needn't wait until he has read everything, nor come nearer: whoever presses the key before those who are to be fought means it.</summary>
    /// <returns>Whether there is a fight here to begin.</returns>
    internal bool BeginAtOnce()
    {
        bool begins = Step is { IsOpen: true, Progress.IsFight: true, Spawn.patrols: false } && !IsOn && !IsUnnoticed && !LetsPass && CountExistingSpawnedEnemies() > 0 && IsPlayerBefore(BeginsWithin);
        _hasReadEnough |= begins;
        return begins;
    }

    private bool IsPlayerNear(float distance) => _players.PlayerTransform is { } player && Vector3.Distance(player.Position, Transform.Position) < distance;

    /// <summary>Whoever got up where he had watched may stand far from the place: the fight begins before him too.</summary>
    private bool IsPlayerBefore(float distance)
    {
        bool isBefore = IsPlayerNear(distance);
        for (int i = 0; i < _spawnedEnemies.Count && !isBefore; i++)
        {
            isBefore = IsStanding(_spawnedEnemies[i]) && _players.PlayerTransform is { } player && Vector3.Distance(player.Position, _spawnedEnemies[i].Transform.Position) < distance;
        }

        return isBefore;
    }

    private int CountExistingSpawnedEnemies()
    {
        int count = 0;
        foreach (EnemyAI enemy in _spawnedEnemies)
        {
            count += IsStanding(enemy) ? 1 : 0;
        }

        return count;
    }

    /// <summary>Brings the next ones of the list, which begins anew at its end.</summary>
    private void SpawnEnemies(int count, bool leavesFallen = false)
    {
        if (_isSpent || count <= 0 || Enemies is not { Count: > 0 } enemies)
        {
            return;
        }

        _spawnedEnemies.RemoveAll(static enemy => !IsStanding(enemy));
        int before = _spawnedEnemies.Count, tries = Math.Max(count, enemies.Count);
        for (int i = 0; i < tries && _spawnedEnemies.Count - before < count; i++)
        {
            int number = _next++ % enemies.Count;
            if ((!leavesFallen || Find(number) is not { isDown: true }) && !IsStillToCome(enemies[number]))
            {
                Spawn(enemies[number], number);
            }
        }

        if (_spawnedEnemies.Count == before && !leavesFallen)
        {
            _isSpent = true;
            Log.Error($"[QuestObject] Nobody can come to the fight of '{Step.QuestId}'.");
        }
    }

    /// <summary>Whoever has watched until now gets up where he sits.</summary>
    private (Vector3 Place, float Yaw)? WatcherOf(EnemyEntry row, float stepsForward)
    {
        _people.Clear();
        World.FindAll(_people);
        if (_people.Find(person => person.Who == row.characterStats?.characterId && Vector3.Distance(person.Transform.Position, Transform.Position) < NearPlace) is not { } watcher)
        {
            return null;
        }

        Transform body = watcher.Transform.Parent ?? watcher.Transform;
        (Vector3, float) place = (body.Position + body.Forward * stepsForward, body.Yaw);
        body.Object.Destroy();
        return place;
    }

    /// <summary>Where the last fight has ended the player may stand right there: then whoever comes stands before him, and not in him or at his back.</summary>
    private (Vector3 Place, float Yaw) BeforePlayer(Vector3 place, float yaw)
    {
        if (_players.PlayerTransform is not { } player || Maths.Level(place - player.Position).Length() > InHisWay)
        {
            return (place, yaw);
        }

        place = _spawner.FindPlace(player.Position, player.Forward, FaceToFace);
        return (place, Maths.Yaw(player.Position - place));
    }

    private void Spawn(QuestEnemySpawnEntry entry, int number)
    {
        if (_spawner.Database?.GetByCharacterStats(entry.characterStats) is not { } row)
        {
            Log.Error($"[QuestObject] CharacterBaseStats '{entry.characterStats?.characterName}' not found in EnemyDatabase.");
            return;
        }

        (Vector3 place, float yaw) = WatcherOf(row, entry.stepsForward) ?? BeforePlayer(Transform.Position + Vector3.Transform(entry.at, Transform.Rotation), Transform.Yaw + entry.yaw);
        if (_spawner.Spawn(row, place, yaw, Step.QuestId) is not { } enemy)
        {
            return;
        }

        World.MoveToScene(enemy.Object, Object.Scene);
        if (entry.hpOverride > 0)
        {
            enemy.SetExplicitHpOverride(entry.hpOverride);
        }

        if (entry.damageMultiplier > 0f)
        {
            enemy.SetDamageMultiplier(entry.damageMultiplier);
        }

        if (Step.Spawn.patrols)
        {
            (enemy.patrolEnabled, enemy.detectionRange) = (true, LetsPass ? 0f : NoticesWithin);
        }

        enemy.HasPaid = _paid.Contains(number);
        enemy.IsInStory = Step.Quest is { questType: QuestType.Main };
        if (enemy is BossAI leader)
        {
            GoOn(leader, entry, number);
            Watch(leader);
        }

        _spawnedEnemies.Add(enemy);
        _entries[enemy] = entry;
        entry.teaches.ForEach(lesson => _lessons.Add((lesson, enemy)));
    }
}
