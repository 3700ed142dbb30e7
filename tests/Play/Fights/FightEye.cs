using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Fighters.Allies;
using Corvane.Game.Fighters.Director;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Player;

namespace Corvane.Play.Fights;

/// <summary>Counts in a fight what a player would complain about.</summary>
internal sealed class FightEye
{
    private const double FreeMoment = 0.2;

    private readonly HashSet<EnemyAI> _striking = [];
    private readonly Dictionary<EnemyAI, int> _health = [];
    private bool _isStruck;
    private readonly HashSet<Transform> _struckByFriends = [];
    private readonly Host _host;
    private readonly EnemyAIManager _field;
    private readonly PlayerManager _player;
    private double _freeSince = -1.0, _quietSince, _silence;
    private int _blows, _unseen, _row, _longestRow;
    private float _byFriends, _all;

    public FightEye(Host host, EnemyAIManager field, PlayerManager player, AllyAI[] friends)
    {
        (_host, _field, _player, _quietSince) = (host, field, player, host.Time.Now);
        foreach (AllyAI friend in friends)
        {
            friend.OnHitContactConfirmed += contact => _struckByFriends.Add(contact.TargetTransform.Root);
        }
    }

    public void Look()
    {
        double now = _host.Time.Now;
        bool isQuiet = true;
        foreach (EnemyAI enemy in _field.GetActiveEnemies())
        {
            if (!_health.ContainsKey(enemy))
            {
                enemy.OnHitContactConfirmed += contact => _isStruck |= contact.TargetTransform == _player.Transform;
            }

            bool isStriking = enemy.SecondsToContact > 0f && !enemy.IsDead;
            isQuiet &= !isStriking;
            if (isStriking && _striking.Add(enemy))
            {
                if (enemy.GetCurrentTarget() == _player.Transform)
                {
                    _blows++;
                    _unseen += IsSeen(enemy) ? 0 : 1;
                }
            }
            else if (!isStriking)
            {
                _striking.Remove(enemy);
            }

            int before = _health.GetValueOrDefault(enemy, enemy.CurrentHealth), lost = before - enemy.CurrentHealth;
            _health[enemy] = enemy.CurrentHealth;
            if (lost > 0)
            {
                _all += lost;
                _byFriends += _struckByFriends.Contains(enemy.Transform.Root) ? lost : 0f;
            }
        }

        _struckByFriends.Clear();
        FighterBody body = _player.Get<FighterBody>()!;

        // Nobody interrupts a finisher.
        _silence = Math.Max(_silence, now - _quietSince);
        _quietSince = isQuiet && body.State != FighterState.Paired ? _quietSince : now;
        if (_isStruck)
        {
            _row = _freeSince >= 0.0 && now - _freeSince >= FreeMoment ? 1 : _row + 1;
            _longestRow = Math.Max(_longestRow, _row);
        }

        _freeSince = !body.IsInControl && body.State != FighterState.Dodging ? -1.0 : _freeSince < 0.0 ? now : _freeSince;
        _isStruck = false;
    }

    public FightRecord Finish(bool isWon, float health, double seconds) =>
        new(isWon, isWon ? health : 0f, seconds, _blows, _unseen, _longestRow, _silence, _all > 0f ? _byFriends / _all : 0f);

    private bool IsSeen(EnemyAI enemy) => _host.Cameras.Main is not { } eye || eye.WorldToShare(enemy.Transform.Position + Vector3.UnitY) is { Z: > 0f, X: > 0f and < 1f };
}
