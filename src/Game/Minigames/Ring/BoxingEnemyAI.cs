using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Minigames.Ring;

/// <summary>Decides for an opponent: whether he guards against a blow that he sees coming, and every now and then what he does himself.</summary>
public sealed class BoxingEnemyAI : Component
{
    private const float SeesBeyondReach = 0.4f, Closes = 0.9f, ShortestPause = 0.7f, LongestPause = 1.4f;

    /// <summary>Of his blows so many are jabs, and so many jabs or hooks; and how often he dodges for no reason.</summary>
    private const float Jabs = 0.5f, JabsAndHooks = 0.82f, Dodges = 0.2f;

    /// <summary>Hit so often he understands that nobody keeps to what was rehearsed, and needs a moment.</summary>
    private const int Convinces = 3;
    private const float Wonders = 1.6f;

    /// <summary>Seconds between two rehearsed blows, and for the other one to fall after the last.</summary>
    private const float Beat = 1.2f, WaitsForFall = 2.8f;

    /// <summary>The blows that he has learned by heart. At first he does nothing else.</summary>
    public List<BoxingMove> rehearsed = [];

    public float aggression = 0.55f;
    public float guardChance = 0.5f;
    public float decisionInterval = 0.8f;

    /// <summary>With less breath he backs off, and no longer guards.</summary>
    public float tiredStamina = 28f;

    private BoxingFighter _fighter = null!;
    private float _timer;
    private bool _wasAttacked, _blocksThisPunch;
    private int _taken, _done;

    private bool IsRehearsing => rehearsed.Count > 0 && _taken < Convinces;

    /// <summary>Somebody has lost to him so often in a row, and a story waits for it: he is a little slower each time.</summary>
    public void GoEasy(int times)
    {
        const int Most = 4;
        const float Slower = 1.2f, Milder = 0.85f, GuardsLess = 0.75f;
        times = Math.Min(times, Most);
        decisionInterval *= MathF.Pow(Slower, times);
        guardChance *= MathF.Pow(GuardsLess, times);
        float mildness = MathF.Pow(Milder, times);
        _fighter.jabDamage *= mildness;
        _fighter.hookDamage *= mildness;
        _fighter.uppercutDamage *= mildness;
    }

    /// <summary>He has been hit.</summary>
    /// <returns>Whether he has just understood that this isn't the rehearsal.</returns>
    public bool NoticeHit()
    {
        if (!IsRehearsing || ++_taken < Convinces)
        {
            return false;
        }

        _timer = Wonders;
        return true;
    }

    /// <summary>Goes on for so many seconds.</summary>
    public void Advance(float seconds)
    {
        if (_fighter.IsDown || _fighter.Opponent is not { } other)
        {
            return;
        }

        Vector3 way = other.Transform.Position - _fighter.Transform.Position;
        float distance = way.Length();
        if (IsRehearsing)
        {
            _timer -= seconds;
            _fighter.MoveAndFace(distance > Closes * _fighter.reach ? way : Vector3.Zero, seconds);
            if (_timer <= 0f && distance <= _fighter.reach)
            {
                BoxingMove blow = rehearsed[_done++ % rehearsed.Count];
                _timer = _done % rehearsed.Count == 0 ? WaitsForFall : Beat;
                Strike(blow, 0);
            }

            return;
        }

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
            Strike(blow < Jabs ? BoxingMove.Jab : blow < JabsAndHooks ? BoxingMove.Hook : BoxingMove.Uppercut, side);
        }
        else if (mood < aggression + Dodges)
        {
            _fighter.Dodge(side);
        }
    }

    private void Strike(BoxingMove blow, int side)
    {
        switch (blow)
        {
            case BoxingMove.Jab:
                _fighter.Jab(side);
                break;
            case BoxingMove.Hook:
                _fighter.Hook(side);
                break;
            case BoxingMove.Uppercut:
                _fighter.Uppercut(side);
                break;
        }
    }
}
