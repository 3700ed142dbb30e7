using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Effects;
using Corvane.Game.Combat.Mode;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Enemies;
using Corvane.Game.Quests.World;
using Corvane.Game.Things;

namespace Corvane.Game.Quests.Fighting;

/// <summary>
/// Beside a fight in the dark: those whose turn it is have one torch. While it points elsewhere one can come nearer; in its light only
/// somebody who keeps still isn't there. Whoever gets to them unseen needn't fight them: they run. After the first blow nobody takes him
/// for a ghost any more, and the others come by themselves. Calls: a number for each time that
/// they have seen only a jacket, the last of them as they see what it is, then run; and seen.
/// </summary>
public sealed class Haunting : StepPart
{
    private const float SeenWithinMetres = 24f, TouchesWithinMetres = 2.4f;
    private const float WarnsForSeconds = 0.5f, LooksForSeconds = 1.7f;
    private const float MovingSpeed = 0.2f, TurnsDegrees = 260f;
    private const int LastLook = 3;
    private const string Torch = "lamp", Beam = "TorchBeam";

    /// <summary>How long they look elsewhere.</summary>
    public float shortest = 2.6f;
    public float longest = 4.2f;

    [Inject] private ICombatModeService _fights = null!;
    [Inject] private AudioManager _audio = null!;

    private QuestObject? _fight;
    private List<EnemyAI> _pair = [];
    private SceneObject? _beam;
    private HeldThing? _torch;
    private float _phase, _busy;
    private int _looks, _pairs;
    private bool _isSeen;

    /// <summary>Whether nothing may move now.</summary>
    public bool IsLooking { get; private set; }

    protected override void OnFrame()
    {
        base.OnFrame();
        if (!Step.IsOpen || Time.FrameTime <= 0f || Player is not { } player)
        {
            return;
        }

        if (!_fight.IsAlive())
        {
            List<QuestObject> fights = [];
            World.FindAll(fights);
            _fight = fights.Find(fight => Vector3.Distance(fight.Transform.Position, Transform.Position) < SeenWithinMetres);
            return;
        }

        if (_pair.Count == 0 || !_pair.Exists(static enemy => enemy.IsAlive() && enemy.CurrentHealth > 0))
        {
            Begin(_fight.Next);
        }

        _fight.IsUnnoticed = !_isSeen && _pair.Count > 0;
        if (_isSeen || _pair.Count == 0)
        {
            return;
        }

        if (_fights.IsCombatModeEnabled || _fight.IsFought)
        {
            // Ghosts have no fists.
            Notice();
            return;
        }

        float away = float.PositiveInfinity;
        foreach (EnemyAI enemy in _pair)
        {
            away = MathF.Min(away, Vector3.Distance(enemy.Transform.Position, player.Transform.Position));
        }

        if (away < SeenWithinMetres)
        {
            Watch(player.Transform.Position, player.Speed > MovingSpeed, away);
        }
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        PutOut();
        if (_fight.IsAlive())
        {
            _fight.IsUnnoticed = false;
        }
    }

    private protected override void OnInterrupted()
    {
        PutOut();
        (_pair, _isSeen, _pairs) = ([], false, 0);
    }

    private void Begin(List<EnemyAI> pair)
    {
        PutOut();
        (_pair, IsLooking, _phase, _busy) = (pair, false, 0f, longest);
        if (!_isSeen && pair.Count > 0 && pair[0].Object.GetBelow<ClipPlayer>(true) is { } body && HeldThing.Give(body, Torch) is { } torch)
        {
            _torch = torch;
            _beam = World.Create("Beam", torch.Transform, active: false);
            _beam.Add<EffectEmitter>().Effect = Beam;
        }
    }

    private void Watch(Vector3 player, bool isMoving, float away)
    {
        _phase += Time.FrameTime;
        if (!IsLooking)
        {
            if (away < TouchesWithinMetres)
            {
                Frighten();
            }
            else if (_phase >= _busy)
            {
                (IsLooking, _phase) = (true, 0f);
                _beam?.SetActive(true);
                _audio.PlaySFXAtPosition("LampOn", _pair[0].Transform.Position);
            }

            return;
        }

        foreach (EnemyAI enemy in _pair)
        {
            enemy.Transform.Yaw = Maths.MoveTowardAngle(enemy.Transform.Yaw, Maths.Yaw(Maths.Level(player - enemy.Transform.Position)), TurnsDegrees * Time.FrameTime);
        }

        if (_phase > WarnsForSeconds && isMoving)
        {
            Notice();
            Say("seen");
        }
        else if (_phase > WarnsForSeconds + LooksForSeconds)
        {
            (IsLooking, _phase, _busy) = (false, 0f, Host.Chance.Between(shortest, longest));
            _beam?.SetActive(false);
            if (++_looks < LastLook)
            {
                Say(_looks);
            }
        }
    }

    private void Frighten()
    {
        Say(_pairs++ == 0 ? "3" : "run");
        _audio.PlaySFXAtPosition("Hurt", _pair[0].Transform.Position);
        PutOut();
        _pair.ForEach(_fight!.Frighten);
        _pair = [];
    }

    private void Notice()
    {
        _isSeen = true;
        PutOut();
    }

    private void PutOut()
    {
        IsLooking = false;
        if (_torch.IsAlive())
        {
            _torch.Object.Destroy();
        }

        (_torch, _beam) = (null, null);
    }
}
