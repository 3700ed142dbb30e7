/*
 * Brings helpers into the boss's fight and keeps the list of those who still stand. CallMinions
 * works out how many may come and starts the Summon coroutine, which strikes a pose, looks for
 * ground beside him and spawns them one by one into _activeMinions. The cooldown of the "Summon"
 * combo sets the rhythm: very long once he calls, then set anew when one of them falls, when the
 * call is broken off or when nobody found room. _isSummoning is shared, so that StopCalling and
 * DismissMinions can end a Summon that is still running.
 */
using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Fighters.Bosses;

/// <content>His people: they come when he calls, and stop when he does.</content>
public sealed partial class BossAI
{
    private const string SummonComboId = "Summon";

    /// <summary>Nobody is called anew while they stand.</summary>
    private const float WhileTheyStand = 9999f, SecondCall = 5f;

    /// <summary>They are there to be in the way, not to win for him.</summary>
    private const float HelpersDamage = 0.4f;

    [Authored] private bool _canSummon = false;
    [Authored] private int _minionsPerSummon = 2;
    [Authored] private int _maxMinionsAlive = 2;
    [Authored] private float _summonCooldown = 10f;
    [Authored] private float _minionRallyOffset = 2.5f;
    [Authored] private ClipTransition? _summonAnimation = null;

    /// <summary>From this phase on he fights alone: his people lower their fists. 0 for never.</summary>
    [Authored] private int _minionsLeaveInPhase = 0;

    [Inject] private EnemySpawner _spawner = null!;

    private readonly List<EnemyAI> _activeMinions = [];
    private bool _isSummoning;

    public IReadOnlyList<EnemyAI> Minions => _activeMinions;

    /// <summary>
    /// With 2 per call and 2 at most, one alive leaves room for 1; three alive would give -1, which
    /// is raised to 0.
    /// </summary>
    public static int MinionsToSpawn(int perSummon, int max, int alive) => Math.Max(0, Math.Min(perSummon, max - alive));

    /// <returns>False when nobody would come: then he strikes himself.</returns>
    private bool CallMinions()
    {
        // The fallen are struck off first, or they would still take up places in the count below.
        CountMinions();
        int count = _canSummon ? MinionsToSpawn(_minionsPerSummon, _maxMinionsAlive, _activeMinions.Count) : 0;
        if (count == 0 || _spawner.Database?.GetByCharacterStats(_bossPattern?.summonMinionStats) is not { } row)
        {
            return false;
        }

        _patternController?.TriggerCooldown(SummonComboId, WhileTheyStand);
        _string = Run(Summon(row, count));
        return true;
    }

    /// <summary>Nobody has heard him yet: he tries again soon.</summary>
    private void StopCalling()
    {
        if (_isSummoning)
        {
            _isSummoning = false;
            _patternController?.TriggerCooldown(SummonComboId, SecondCall);
        }
    }

    private IEnumerator Summon(EnemyEntry row, int count)
    {
        StandStill();
        FaceTarget(CombatTarget);
        _isSummoning = true;
        if (_summonAnimation?.Clip is { } gesture)
        {
            yield return Pose(gesture.Name);
        }

        // The flag is read again before each helper, so a call stopped during the pose brings
        // nobody.
        for (int i = 0; i < count && _isSummoning; i++)
        {
            if (FindPlaceBeside(i) is { } place && _spawner.Spawn(row, place, Maths.Yaw(Transform.Position - place)) is { } minion)
            {
                World.MoveToScene(minion.Object, Object.Scene);
                minion.SetDamageMultiplier(HelpersDamage);
                minion.EnterCombatModeFunction(false);
                // He has to be in the list before the next turn of the loop, because
                // FindPlaceBeside keeps new places 0.8 away from those listed.
                _activeMinions.Add(minion);
            }
        }

        _isSummoning = false;
        if (_activeMinions.Count == 0)
        {
            // There was no room for anybody.
            _patternController?.TriggerCooldown(SummonComboId, SecondCall);
        }

        _string = null;
        OnAttackFinished();
    }

    /// <summary>Right, left, and then wherever there is room.</summary>
    private Vector3? FindPlaceBeside(int index)
    {
        Vector3 side = index % 2 == 0 ? Transform.Right : -Transform.Right;
        // Even numbers begin on his right, odd ones on his left; then come the diagonals ahead and
        // behind on that side, and last the ground straight behind him.
        foreach (Vector3 way in (ReadOnlySpan<Vector3>)[side, Maths.Normalize(side + Transform.Forward), Maths.Normalize(side - Transform.Forward), -Transform.Forward])
        {
            if (Host.Navigation.Nearest(Transform.Position + way * _minionRallyOffset, 1f, out Vector3 ground) && Host.Navigation.CanReach(Transform.Position, ground)
                && !_activeMinions.Exists(other => Vector3.Distance(other.Transform.Position, ground) < 0.8f))
            {
                return ground;
            }
        }

        return null;
    }

    private void CountMinions()
    {
        // OnFrame asks this each frame, but the cooldown is triggered only when somebody is struck
        // off, so it counts from the latest fall.
        if (_activeMinions.RemoveAll(static minion => !minion.IsAlive() || minion.IsDead) > 0)
        {
            _patternController?.TriggerCooldown(SummonComboId, _summonCooldown);
        }
    }

    /// <summary>"Go and eat."</summary>
    private void SendMinionsAway()
    {
        // They stay in _activeMinions, and so still count against _maxMinionsAlive.
        foreach (EnemyAI minion in _activeMinions)
        {
            minion.SetCombatModeEnabled(false);
            minion.ExitCombatMode();
        }
    }

    private void DismissMinions()
    {
        _isSummoning = false;
        foreach (EnemyAI minion in _activeMinions)
        {
            if (minion.IsAlive())
            {
                minion.GiveUp();
            }
        }

        _activeMinions.Clear();
    }
}
