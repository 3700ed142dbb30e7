using System.Collections;
using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Cameras;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Fighters;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;
using Corvane.Game.Save;
using Corvane.Game.Town.Crowd;

namespace Corvane.Game.Gangs.Territories;

/// <summary>
/// One fight at a time that belongs to no quest. It ends when one side is down or the player has run away; however it ends, nothing of
/// it stays in the street.
/// </summary>
public sealed class StreetFight : IDisposable
{
    private const string Hold = "StreetFight";

    /// <summary>Whoever is so far from where it began has lost it.</summary>
    private const float RunsAway = 60f;

    private static readonly Wait s_afterLastBlow = Wait.Seconds(0.6f);

    private readonly Host _host;
    private readonly EnemySpawner _spawner;
    private readonly ICombatModeService _fights;
    private readonly IPlayerService _players;
    private readonly LastHitCameraEffect _closeUp;
    private readonly GameDifficultyManager _difficulty;
    private readonly GameManager _game;
    private readonly SaveSystemManager _saves;
    private readonly Sight _sight;
    private readonly List<EnemyAI> _opponents = [];

    /// <summary>Those from whom the player has run away. They turn round, and are gone when nobody looks.</summary>
    private readonly List<EnemyAI> _winners = [];
    private Routine? _watch;

    public StreetFight(Host host, EnemySpawner spawner, ICombatModeService fights, IPlayerService players, LastHitCameraEffect closeUp, GameDifficultyManager difficulty, GameManager game, SaveSystemManager saves, Sight sight)
    {
        (_host, _spawner, _fights, _players, _closeUp, _difficulty, _game, _saves, _sight) = (host, spawner, fights, players, closeUp, difficulty, game, saves, sight);
        saves.OnReloadFromSave += BreakOff;
    }

    public bool IsOn { get; private set; }

    public void Dispose()
    {
        _watch?.Stop();
        _saves.OnReloadFromSave -= BreakOff;
    }

    /// <summary>Lets somebody stand there who will fight. He is gone when the fight is over, or when nobody wanted one.</summary>
    public EnemyAI? Bring(EnemyEntry who, Vector3 place, float yaw)
    {
        if (_spawner.Spawn(who, place, yaw) is not { } enemy)
        {
            return null;
        }

        _host.World.MoveToScene(enemy.Object, _host.World.Persistent);
        return enemy;
    }

    /// <param name="difficulty">The map that turns places on the town's board into a difficulty; empty for the one in force.</param>
    /// <param name="ended">Hears how it went, unless another game was loaded meanwhile.</param>
    /// <returns>False if there is nobody to fight, or another fight. Then they go.</returns>
    public bool Begin(CharacterFaction gang, string difficulty, IEnumerable<EnemyAI> opponents, Action<FightOutcome> ended)
    {
        if (IsOn)
        {
            Dismiss(opponents);
            return false;
        }

        _opponents.AddRange(opponents.Where(IsStanding));
        if (_opponents.Count == 0 || _fights.IsCombatModeEnabled || _game.IsLoading || _players.PlayerManager is not { Stats.CurrentHealth: > 0f } player)
        {
            Dismiss(_opponents);
            _opponents.Clear();
            return false;
        }

        if (difficulty.Length > 0)
        {
            _difficulty.FightByRank(gang, difficulty);
        }

        IsOn = true;
        _watch = _host.Routines.Run(null, Play(player, ended));
        return true;
    }

    /// <summary>Takes people away, wherever they are.</summary>
    public static void Dismiss(IEnumerable<EnemyAI> people)
    {
        foreach (EnemyAI one in people)
        {
            if (one.IsAlive())
            {
                one.Object.Destroy();
            }
        }
    }

    private static bool IsStanding(EnemyAI enemy) => enemy.IsAlive() && !enemy.IsDead;

    private IEnumerator Play(PlayerManager player, Action<FightOutcome> ended)
    {
        Vector3 ground = player.Transform.Position;
        yield return _fights.StartCombatIntro(player.Object, _opponents[0], _opponents.GetRange(1, _opponents.Count - 1), repositionCharacters: true);

        // Nobody lowers his fists and goes on shopping.
        _fights.SetForceCombatMode(true, Hold, skipStanceIn: true);
        FightOutcome? outcome;
        while ((outcome = Judge(player, ground)) == null)
        {
            yield return null;
        }

        _fights.SetForceCombatMode(false, Hold);
        if (outcome == FightOutcome.Won)
        {
            // The fallen lie there until they are gone by themselves, and quests hear of the last one after his close-up.
            _opponents.Clear();
            do
            {
                yield return s_afterLastBlow;
            }
            while (_closeUp.IsPendingOrActive);
        }
        else if (player.IsAlive() && player.Stats is { CurrentHealth: > 0f } && !_game.IsLoading)
        {
            LetGo();
        }
        else
        {
            // Whoever was knocked out sees who stands over him.
            while (player.IsAlive() && player.Stats is { CurrentHealth: <= 0f } && !_game.IsLoading)
            {
                yield return null;
            }

            Clear();
        }

        (_watch, IsOn) = (null, false);
        ended(outcome.Value);
    }

    private FightOutcome? Judge(PlayerManager player, Vector3 ground) =>
        !_opponents.Exists(IsStanding) ? FightOutcome.Won
        : !player.IsAlive() || player.Stats is not { CurrentHealth: > 0f } ? FightOutcome.Lost
        : _game.IsLoading || Maths.Level(player.Transform.Position - ground).Length() > RunsAway ? FightOutcome.Fled : null;

    private void LetGo()
    {
        foreach (EnemyAI enemy in _opponents)
        {
            if (IsStanding(enemy))
            {
                (enemy.patrolEnabled, enemy.detectionRange) = (true, 0f);
                enemy.ExitCombatMode();
                _winners.Add(enemy);
            }
        }

        _opponents.Clear();
        if (!_fights.IsCombatModeForced())
        {
            _fights.ExitCombat();
        }

        _host.Routines.Run(null, SeeOff());
    }

    private IEnumerator SeeOff()
    {
        while (_winners.Count > 0)
        {
            yield return s_afterLastBlow;
            for (int i = _winners.Count - 1; i >= 0; i--)
            {
                if (!_winners[i].IsAlive() || _game.IsLoading || !_sight.Sees(_winners[i].Transform.Position))
                {
                    Dismiss([_winners[i]]);
                    _winners.RemoveAt(i);
                }
            }
        }
    }

    /// <summary>Another game begins.</summary>
    private void BreakOff()
    {
        Dismiss(_winners);
        _winners.Clear();
        if (IsOn)
        {
            _watch?.Stop();
            (_watch, IsOn) = (null, false);
            _fights.SetForceCombatMode(false, Hold);
            Clear();
        }
    }

    private void Clear()
    {
        Dismiss(_opponents);
        _opponents.Clear();
        if (_fights.IsCombatModeEnabled && !_fights.IsCombatModeForced())
        {
            _fights.ExitCombat();
        }
    }
}
