/*
 * Follows the player's health from frame to frame and turns each fight into a line of text.
 * Between rounds Write waits for combat to begin; within one it compares his health with that of
 * the last frame, hands a loss to Tell, and calls End once he is dead, gone, or combat mode is
 * over. Tell gathers blows and CountThoseLeft the survivors, and End writes both down for Pages.
 */
using System.Globalization;
using System.Text;
using Corvane.Engine;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;
using Corvane.Game.Quests;

namespace Corvane.Play;

/// <summary>Writes down round by round how long a fight took, whose blows the player took, and what was left of everybody.</summary>
public sealed class FightDiary(Host host)
{
    /// <summary>Blows from so many seconds before a defeat are told one by one.</summary>
    private const double LastSeconds = 8.0;

    private readonly ICombatModeService _fights = host.Services.Resolve<ICombatModeService>()!;
    private readonly QuestManager _quests = host.Services.Resolve<QuestManager>()!;
    private readonly TimeManager _time = host.Services.Resolve<TimeManager>()!;
    private readonly List<string> _rounds = [];
    private readonly Dictionary<string, (int Blows, float Health)> _taken = [];
    private readonly List<(double At, string What)> _blows = [];
    private readonly List<EnemyAI> _enemies = [];
    private readonly List<AllyAI> _friends = [];
    private string _left = "";
    /// <summary>
    /// NaN between rounds; Write goes by this alone to know whether a round is under way.
    /// </summary>
    private double _begun = double.NaN;
    private float _health, _atFirst;
    private FighterState _state;

    /// <summary>Every round so far, with those that were lost.</summary>
    public string Pages => string.Join(Environment.NewLine, _rounds);

    public int Lost { get; private set; }

    /// <summary>Called after each frame.</summary>
    public void Write()
    {
        PlayerManager? player = host.World.Find<PlayerManager>();
        double now = host.Time.Now;
        if (double.IsNaN(_begun))
        {
            // The intro doesn't count, and a dead player begins no round, so nothing new starts
            // after a defeat until he lives again.
            if (_fights is { IsCombatModeEnabled: true, IsInCombatIntro: false } && player?.Get<PlayerStats>() is { IsDead: false, CurrentHealth: var health })
            {
                (_begun, _health, _atFirst) = (now, health, health);
                _taken.Clear();
                _blows.Clear();
            }

            return;
        }

        if (player?.Get<PlayerStats>() is not { } stats)
        {
            End("gone");
            return;
        }

        // Only the net change shows: two blows within a frame are told as one, and healing in that
        // frame makes a blow look smaller.
        if (stats.CurrentHealth < _health)
        {
            Tell(stats, _health - stats.CurrentHealth);
        }

        (_health, _state) = (stats.CurrentHealth, player.Get<FighterBody>()!.State);
        // Asked before combat mode, so that a defeat in the very frame in which the mode ends
        // still counts as lost.
        if (stats.IsDead)
        {
            Lost++;
            End("LOST");
        }
        else if (!_fights.IsCombatModeEnabled)
        {
            End("won");
        }
        else
        {
            // Skipped in the frame that ends a round, so the line tells who was left before that
            // frame.
            CountThoseLeft();
        }
    }

    private void Tell(PlayerStats stats, float lost)
    {
        EnemyAI? by = stats.LastAttacker?.Object.GetAbove<EnemyAI>();
        string name = $"{by?.characterData?.characterName ?? "?"} {(by?.ComingBlow ?? by?.ChosenAttack)?.Key}";
        (int blows, float health) = _taken.GetValueOrDefault(name);
        _taken[name] = (blows + 1, health + lost);
        // Write takes over the new state only after this call, so the entry names the state before
        // the blow, not the one it put him in.
        _blows.Add((host.Time.Now, string.Create(CultureInfo.InvariantCulture, $"{lost:0} {name} while {_state}")));
    }

    private void CountThoseLeft()
    {
        _enemies.Clear();
        _friends.Clear();
        host.World.FindAll(_enemies);
        host.World.FindAll(_friends);
        _left = string.Join(' ', _enemies.Where(static enemy => !enemy.IsDead).Select(static enemy => $"{enemy.characterData?.characterName} {enemy.CurrentHealth}"))
            + " | " + string.Join(' ', _friends.Select(static friend => $"{friend.characterData?.characterName} {friend.CurrentHealth}"));
    }

    private void End(string how)
    {
        RuntimeQuest? quest = _quests.GetPriorityActiveQuest();
        var text = new StringBuilder();
        text.Append(CultureInfo.InvariantCulture, $"{how,4} {host.Time.Now - _begun,4:0} s  {quest?.questId}/{quest?.GetCurrentObjective(_time.CurrentTimeOfDay)?.objectiveId}, health {_atFirst:0} to {_health:0}, left: {_left}; took ");
        text.AppendJoin(", ", _taken.OrderByDescending(static taken => taken.Value.Health).Select(static taken => string.Create(CultureInfo.InvariantCulture, $"{taken.Value.Blows} × {taken.Key} ({taken.Value.Health:0})")));
        // The times are negative, counted back from the end: with the defeat at 100 s, a blow at
        // 93.5 s is told as -6.5 s, and one at exactly 92 s is left out.
        if (how == "LOST")
        {
            text.Append(Environment.NewLine).Append("      last: ").AppendJoin(" · ", _blows.Where(blow => blow.At > host.Time.Now - LastSeconds)
                .Select(blow => string.Create(CultureInfo.InvariantCulture, $"{blow.At - host.Time.Now:0.0} s {blow.What}")));
        }

        _rounds.Add(text.ToString());
        _begun = double.NaN;
    }
}
