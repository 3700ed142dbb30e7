using System.Numerics;
using Corvane.Engine;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Watching;

/// <summary>
/// Two plugs are joined, and every lamp in town grows dim. Whoever does nothing at all lets them hold; whoever moves makes them
/// dimmer. Calls: when=dim, moved and hold.
/// </summary>
public sealed class Dimming : StepPart
{
    /// <summary>How bright the lamps are while he holds them, by how much less after each tremble, and the least.</summary>
    private const float HeldLight = 0.42f, LostByTremble = 0.1f, LeastLight = 0.12f;
    private const float SinkRate = 0.9f, RiseRate = 0.7f;
    private const float WarnsForSeconds = 0.9f, TremblesDegrees = 40f;

    /// <summary>How long he has to keep still, and after so many mistakes they hold however he moves.</summary>
    public float holdsAfter = 3f;
    public int patience = 3;

    /// <summary>From where one sees the lamps, and what one looks at.</summary>
    public Vector3 eye = new(0.5f, 3.2f, -5.5f);
    public Vector3 target = new(0f, 3f, 6f);

    [Inject] private TownLamps _lamps = null!;
    [Inject] private AudioManager _audio = null!;

    private PlayerManager? _holder;
    private float _still, _goal = 1f;
    private int _moved;
    private bool _wasMoving, _isOver;

    /// <summary>Whether nothing may be pressed now.</summary>
    public bool IsHolding => _holder != null && !_isOver;

    public override bool IsInHand => _holder != null;

    public override bool MayLeave => _holder == null;

    internal override bool HasKey => !_isOver;

    internal override bool OnKey()
    {
        if (_holder != null || Player is not { } player)
        {
            return false;
        }

        (_holder, _still, _goal, _moved) = (player, -WarnsForSeconds, HeldLight, 0);
        HoldPlayer(player);
        _audio.PlaySFX("LampOut");
        LookFrom(Transform.PointToWorld(eye), Transform.PointToWorld(target), 58f, 1.1f);
        Say("dim");
        return true;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (_holder is not { } player || Time.FrameTime <= 0f)
        {
            return;
        }

        _lamps.Power = Maths.MoveToward(_lamps.Power, _goal, (_goal < _lamps.Power ? SinkRate : RiseRate) * Time.FrameTime);
        if (_isOver)
        {
            if (_lamps.Power >= 1f)
            {
                LetGo();
                Finish();
            }

            return;
        }

        Watch(player);
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        LetGo();
    }

    private protected override void OnInterrupted()
    {
        LetGo();
        _isOver = false;
    }

    private void Watch(PlayerManager player)
    {
        bool isMoving = _still >= 0f && player.Input.IsStirring(TremblesDegrees);
        if (isMoving && !_wasMoving)
        {
            _moved++;
            _goal = MathF.Max(LeastLight, _goal - LostByTremble);
            _audio.PlaySFX("LampOut");
            Say("moved");
        }

        _wasMoving = isMoving;
        _still = isMoving && _moved < patience ? 0f : _still + Time.FrameTime;
        if (_still >= holdsAfter)
        {
            (_isOver, _goal) = (true, 1f);
            _audio.PlaySFX("LampOn");
            Say("hold");
        }
    }

    private void LetGo()
    {
        if (_holder is not { } player)
        {
            return;
        }

        _holder = null;
        _lamps.Power = 1f;
        LookAway();
        if (player.IsAlive())
        {
            FreePlayer();
            player.ClearInputBuffer();
        }
    }
}
