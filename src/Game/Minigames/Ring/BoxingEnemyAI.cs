using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Minigames.Ring;

/// <summary>Decides for an opponent: whether he guards against a blow that he sees coming, and every now and then what he does himself.</summary>
public sealed class BoxingEnemyAI : Component
{
    private const float SeesBeyondReach = 0.4f, Closes = 0.9f, ShortestPause = 0.7f, LongestPause = 1.4f;

    /// <summary>Of his blows so many are jabs, and so many jabs or hooks; and how often he dodges for no reason.</summary>
    private const float Jabs = 0.5f, JabsAndHooks = 0.82f, Dodges = 0.2f;

    public float aggression = 0.55f;
    public float guardChance = 0.5f;
    public float decisionInterval = 0.8f;

    /// <summary>With less breath he backs off, and no longer guards.</summary>
    public float tiredStamina = 28f;

    private BoxingFighter _fighter = null!;
    private float _timer;
    private bool _wasAttacked, _blocksThisPunch;

    /// <summary>Goes on for so many seconds.</summary>
    public void Advance(float seconds)
    {
        if (_fighter.IsDown || _fighter.Opponent is not { } other)
        {
            return;
        }

        Vector3 way = other.Transform.Position - _fighter.Transform.Position;
        float distance = way.Length();
        bool isAttacked = other.CurrentState == BoxingFighter.State.Attacking;
        if (isAttacked && distance <= _fighter.reach + SeesBeyondReach)
        {
            if (!_wasAttacked)
            {
                _blocksThisPunch = _fighter.Stamina > tiredStamina && Host.Chance.Happens(guardChance);
            }

            _wasAttacked = true;
            if (_blocksThisPunch)
            {
                _fighter.SetBlock(true);
                return;
            }
        }

        _wasAttacked = isAttacked;
        _fighter.SetBlock(false);
        _timer -= seconds;
        if (_timer > 0f)
        {
            _fighter.MoveAndFace(distance > Closes * _fighter.reach ? way : Vector3.Zero, seconds);
            return;
        }

        _timer = decisionInterval * Host.Chance.Between(ShortestPause, LongestPause);
        if (distance > _fighter.reach)
        {
            _fighter.MoveAndFace(way, seconds);
        }
        else if (_fighter.Stamina < tiredStamina)
        {
            _fighter.MoveAndFace(-way, seconds);
        }
        else
        {
            Act(Host.Chance.Between(0f, 1f));
        }
    }

    protected override void OnWake() => _fighter = Get<BoxingFighter>()!;

    protected override void OnFrame() => Advance(Time.FrameTime);

    private void Act(float mood)
    {
        int side = Host.Chance.Whole(0, 2);
        if (mood < aggression)
        {
            float blow = Host.Chance.Between(0f, 1f);
            if (blow < Jabs)
            {
                _fighter.Jab(side);
            }
            else if (blow < JabsAndHooks)
            {
                _fighter.Hook(side);
            }
            else
            {
                _fighter.Uppercut(side);
            }
        }
        else if (mood < aggression + Dodges)
        {
            _fighter.Dodge(side);
        }
    }
}
