using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Core.Audio;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Watching;

/// <summary>
/// A lamp that the player lights, and that burns from then on. Where it first has to be screwed in he turns it: left and right in
/// turn, the mouse or the stick, or the interact key again and again. Each one of a step goes more quickly than the last.
/// </summary>
public sealed class Bulb : StepPart
{
    private const string Holds = "gesture_lookup";
    private const float OfStick = 0.5f, OfMouse = 0.0028f, OfKey = 0.34f, Squeaks = 0.5f, Flickers = 0.6f, Quicker = 0.22f, Turned = 0.6f;
    private const double GivesUp = 6.0;

    /// <summary>The part that is turned, and what burns afterwards.</summary>
    [MustBeSet] public Transform? bulb;
    [MustBeSet] public SceneObject? burning;

    /// <summary>How often it has to be turned; 0 for a switch.</summary>
    public float turns;

    [Inject] private AudioManager _audio = null!;

    private PlayerManager? _holder;
    private float _turned, _squeaked, _side;
    private double _movedAt;
    private bool _burns;

    /// <summary>Whether he has it in his hands.</summary>
    public bool IsTurned => _holder != null;

    public override bool IsInHand => IsTurned;

    public override bool MayLeave => !IsTurned && (!_burns || Step.Quest is not { status: QuestStatus.Active });

    internal override bool IsOffered => !_burns;

    internal override bool HasKey => !_burns;

    /// <summary>Whoever has done three knows how.</summary>
    private float Needed => turns * MathF.Max(0.3f, 1f - Quicker * (Step.Progress?.current ?? 0));

    internal override bool OnKey()
    {
        if (turns <= 0f)
        {
            Light();
        }
        else if (_holder != null)
        {
            Turn(OfKey);
        }
        else if (Player is { IsMovingToPosition: false, IsHeldByOthers: false } player)
        {
            (_holder, _side, _movedAt) = (player, 0f, Time.Now);
            HoldPlayer(player);
            player.Transform.Rotation = Maths.Look(Maths.Level(Transform.Position - player.Transform.Position));
            if (player.Animator?.Playback is { } body)
            {
                body.Layers[ClipPlayer.StoryLayer].Parts = BodyParts.UpperBody;
                body.Play(Host.Animation.ClipOf(Holds), 0.12f, ClipPlayer.StoryLayer);
            }
        }

        return true;
    }

    protected override void OnStart() => burning!.SetActive(_burns);

    protected override void OnFrame()
    {
        base.OnFrame();
        if (_holder is not { } player || Time.FrameTime <= 0f)
        {
            return;
        }

        PlayerInputs input = player.Input;
        float side = MathF.Abs(input.move.X) > OfStick ? MathF.Sign(input.move.X) : 0f;
        if (side != 0f && side != _side)
        {
            _side = side;
            Turn(OfKey);
        }

        Turn(input.look.Length() * OfMouse * (input.IsMouse ? 1f : Time.FrameTime));
        if (_holder != null && Time.Now - _movedAt > GivesUp)
        {
            LetGo();
        }
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        LetGo();
    }

    private protected override void OnInterrupted() => LetGo();

    private void Turn(float by)
    {
        if (by <= 0f)
        {
            return;
        }

        _movedAt = Time.Now;
        _turned += by;
        bulb!.LocalRotation = Maths.Turn(_turned * 360f);
        if (_turned - _squeaked >= Squeaks)
        {
            _squeaked = _turned;
            _audio.PlaySFXAtPosition("TrolleyWheel", bulb.Position);
        }

        // It flickers before it burns.
        burning!.SetActive(_turned > Needed * Flickers && _turned % Turned > Turned * 0.5f);
        if (_turned >= Needed)
        {
            LetGo();
            Light();
        }
    }

    private void Light()
    {
        _burns = true;
        burning!.SetActive(true);
        _audio.PlaySFXAtPosition("LampOn", burning.Transform.Position);
        Finish();
    }

    private void LetGo()
    {
        if (_holder is not { } player)
        {
            return;
        }

        _holder = null;
        if (player.IsAlive())
        {
            player.Animator?.Playback?.Layers[ClipPlayer.StoryLayer].FadeTo(0f, 0.25f);
            FreePlayer();
            player.ClearInputBuffer();
        }
    }
}
