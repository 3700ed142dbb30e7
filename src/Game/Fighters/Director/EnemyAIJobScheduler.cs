/*
 * Works out distances, ranges, visibility and a suggested place around the player for enemies and
 * allies, and hands them out by fighter. Each kind has a Batch with two pages: OnFrame swaps them,
 * then fills the emptied one through the two Reckon methods, while the getters look only at the
 * other. Without a player or a director nothing is written, so the frame after that has no results
 * for anybody.
 */
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;

namespace Corvane.Game.Fighters.Director;

/// <summary>
/// Reckons once a frame what all fighters want to know of each other. Everybody reads the frame before, so it doesn't matter
/// who moves first. For so few it takes less time than waking another thread would.
/// </summary>
[StepOrder(Frame = -21)]
public sealed class EnemyAIJobScheduler : Component
{
    /// <summary>
    /// Both shift the limits around circlingDistance. With a distance of 4 a fighter circles from
    /// 3.5 up to 5, backs away below 3.5 and approaches beyond 5, unless his attackRange reaches
    /// further.
    /// </summary>
    private const float CirclingMargin = 1f, BackingMargin = 0.5f;

    public int maxEnemies = 100;
    public int maxAllies = 16;

    /// <summary>From so far on nearness counts nothing.</summary>
    public float priorityDistanceThreshold = 5f;
    public float slotRadius = 3f;
    public int maxSlots = 8;
    public float boundsRadius = 1f;

    [Inject] private AIJobSchedulerRegistry _registry = null!;
    [Inject] private EnemyAIRegistry _enemyAIRegistry = null!;
    [Inject] private IPlayerService _playerService = null!;

    private readonly Plane[] _frustumPlanes = new Plane[6];
    private Batch<AICalculationResult> _enemies = null!;
    private Batch<AllyCalculationResult> _allies = null!;

    public bool HasValidResult(EnemyAI? enemy) => _enemies.IndexOf(enemy) >= 0;

    /// <summary>
    /// Somebody without an entry gets a default result, whose distance and slot index of 0 look
    /// like real answers. HasValidResult tells the two apart.
    /// </summary>
    public AICalculationResult GetResult(EnemyAI? enemy) => _enemies.ResultOf(enemy);

    public bool HasValidAllyResult(BaseCharacterAI? ally) => _allies.IndexOf(ally) >= 0;

    public AllyCalculationResult GetAllyResult(BaseCharacterAI? ally) => _allies.ResultOf(ally);

    /// <summary>How much an enemy matters, from 0 to 100.</summary>
    public static float PriorityOf(Vector3 way, Vector3 playerForward, EnemyAI.State state, float threshold)
    {
        // Nearness gives up to 50, standing ahead of the player up to 30, the state up to 20. At
        // 2.5 with a threshold of 5, straight ahead and approaching, that makes 25 + 30 + 20 = 75;
        // straight behind him it would be 45.
        float near = MathF.Max(0f, 1f - way.Length() / threshold) * 50f;
        float ahead = (Vector3.Dot(Maths.Normalize(way), playerForward) + 1f) * 0.5f * 30f;
        return near + ahead + (state == EnemyAI.State.Approaching ? 20f : state == EnemyAI.State.Circling ? 10f : 0f);
    }

    /// <summary>The place on a ring fixed to the world whose bearing is nearest.</summary>
    public static int SlotAt(Vector3 way, int slots) => ((Maths.Round(Maths.Yaw(way) / (360f / slots)) % slots) + slots) % slots;

    protected override void OnWake()
    {
        // The pages keep the size read here, while the loops in OnFrame go by the fields. Both
        // limits must therefore be set before waking and not be raised later.
        _enemies = new Batch<AICalculationResult>(maxEnemies);
        _allies = new Batch<AllyCalculationResult>(maxAllies);
        _registry.Register(this);
    }

    protected override void OnFrame()
    {
        // This has to come before anything is added: it empties the page for this frame, and
        // Reckon looks up the slot of the last frame in the page that has just become readable.
        _enemies.Publish();
        _allies.Publish();
        if (_playerService.PlayerTransform is not { } player || _enemyAIRegistry.Instance is not { } director)
        {
            return;
        }

        // Without a main camera the planes keep their last values. Before they are first filled
        // they are all zero, every distance to them is 0, and everybody counts as visible.
        Host.Cameras.Main?.Planes(_frustumPlanes);
        IReadOnlyList<EnemyAI> enemies = director.GetActiveEnemies();
        IReadOnlyList<BaseCharacterAI> allies = director.GetActiveAllies();
        // Whoever stands beyond the limit in the list gets no entry at all, unlike the dead, who
        // get one with empty values.
        for (int i = 0; i < enemies.Count && i < maxEnemies; i++)
        {
            _enemies.Add(enemies[i], Reckon(enemies[i], player, allies));
        }

        for (int i = 0; i < allies.Count && i < maxAllies; i++)
        {
            _allies.Add(allies[i], Reckon(allies[i], player, enemies));
        }
    }

    private AICalculationResult Reckon(EnemyAI enemy, Transform player, IReadOnlyList<BaseCharacterAI> allies)
    {
        // Somebody dead or inactive keeps these values: endlessly far away, no neighbour, no slot
        // and every flag false. HasValidResult still says yes for him.
        var result = new AICalculationResult { DistanceToPlayer = float.MaxValue, DistanceToNearestAlly = float.MaxValue, NearestAllyIndex = -1, RecommendedSlotIndex = -1 };
        if (!enemy.Object.IsActive || enemy.IsDead)
        {
            return result;
        }

        Vector3 place = enemy.Transform.Position, way = place - player.Position;
        for (int i = 0; i < allies.Count; i++)
        {
            float distance = Vector3.Distance(allies[i].Transform.Position, place);
            if (distance < result.DistanceToNearestAlly)
            {
                (result.DistanceToNearestAlly, result.NearestAllyIndex) = (distance, i);
            }
        }

        float near = result.DistanceToPlayer = way.Length();
        result.PriorityScore = PriorityOf(way, player.Forward, enemy.CurrentState, priorityDistanceThreshold);
        result.IsInAttackRange = near <= enemy.attackRange;
        result.IsInCirclingRange = near <= enemy.circlingDistance + CirclingMargin;
        result.ShouldApproach = !result.IsInAttackRange && !result.IsInCirclingRange;
        result.ShouldBackAway = near < enemy.circlingDistance - BackingMargin;
        result.ShouldCircle = result.IsInCirclingRange && !result.ShouldBackAway;
        result.IsVisibleToCamera = IsVisible(place);
        // A slot once chosen is kept from frame to frame, even when the bearing changes, so that
        // nobody wavers between two places. The IndexOf test is needed because a missing entry
        // reads as slot 0, which would pass for a choice. After a frame spent inactive the slot is
        // chosen anew.
        int before = _enemies.ResultOf(enemy) is { RecommendedSlotIndex: >= 0 } last && _enemies.IndexOf(enemy) >= 0 ? last.RecommendedSlotIndex : -1;
        // With 8 slots a bearing of -50 gives -50 / 45, rounded to -1, which the double remainder
        // turns into 7; 350 is rounded to 8 and becomes 0. Nothing is reserved, so two enemies may
        // be given the same slot.
        result.RecommendedSlotIndex = before >= 0 ? before : SlotAt(way, maxSlots);
        result.RecommendedSlotPosition = player.Position + Vector3.Transform(Vector3.UnitZ, Maths.Turn(360f / maxSlots * result.RecommendedSlotIndex)) * slotRadius;
        return result;
    }

    private AllyCalculationResult Reckon(BaseCharacterAI ally, Transform player, IReadOnlyList<EnemyAI> enemies)
    {
        var result = new AllyCalculationResult { DistanceToNearestEnemy = float.MaxValue, DistanceToPlayer = float.MaxValue, NearestEnemyIndex = -1 };
        if (!ally.Object.IsActive)
        {
            return result;
        }

        Vector3 place = ally.Transform.Position;
        result.DistanceToPlayer = Vector3.Distance(place, player.Position);
        result.IsVisibleToCamera = IsVisible(place);
        for (int i = 0; i < enemies.Count; i++)
        {
            float distance = Vector3.Distance(enemies[i].Transform.Position, place);
            if (enemies[i].Object.IsActive && !enemies[i].IsDead && distance < result.DistanceToNearestEnemy)
            {
                (result.DistanceToNearestEnemy, result.NearestEnemyIndex) = (distance, i);
            }
        }

        // With nobody left to fight, the distance is still float.MaxValue, and the lines below
        // would tell the ally to approach an enemy who doesn't exist.
        if (result.NearestEnemyIndex < 0)
        {
            return result;
        }

        float near = result.DistanceToNearestEnemy;
        result.IsInAttackRange = near <= ally.attackRange;
        result.IsInCirclingRange = near <= ally.circlingDistance + CirclingMargin;
        result.ShouldApproachEnemy = !result.IsInAttackRange && !result.IsInCirclingRange;
        result.ShouldBackAway = near < ally.circlingDistance - BackingMargin;
        result.ShouldCircleEnemy = result.IsInCirclingRange && !result.ShouldBackAway;
        return result;
    }

    private bool IsVisible(Vector3 place)
    {
        foreach (Plane side in _frustumPlanes)
        {
            // A point counts as outside only when it lies more than boundsRadius behind one of the
            // planes: with a radius of 1, a distance of -0.8 is still visible and -1.2 isn't.
            if (Plane.DotCoordinate(side, place) < -boundsRadius)
            {
                return false;
            }
        }

        return true;
    }

    /// <summary>The results of one frame, while those of the next are gathered. They belong to fighters, not to places in a list.</summary>
    private sealed class Batch<T>(int capacity) where T : struct
    {
        private Page _read = new(capacity);
        private Page _written = new(capacity);

        public int IndexOf(Component? fighter) => fighter != null && _read.Indices.TryGetValue(fighter.Id, out int index) ? index : -1;

        public T ResultOf(Component? fighter) => IndexOf(fighter) is >= 0 and var index ? _read.Results[index] : default;

        public void Add(Component fighter, in T result)
        {
            // The count before adding is the next free place. If a fighter is listed twice, TryAdd
            // refuses the second, the first result stays and no place is used up.
            int index = _written.Indices.Count;
            if (_written.Indices.TryAdd(fighter.Id, index))
            {
                _written.Results[index] = result;
            }
        }

        public void Publish()
        {
            (_read, _written) = (_written, _read);
            // Clearing the indices is enough: old results stay in the array, but nobody reaches
            // them without an index, and Add overwrites them.
            _written.Indices.Clear();
        }

        private sealed class Page(int capacity)
        {
            public readonly T[] Results = new T[capacity];
            public readonly Dictionary<int, int> Indices = new(capacity);
        }
    }
}
