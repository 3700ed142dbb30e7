using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Content;
using Corvane.Game.Core.Audio;
using Corvane.Game.Interaction;
using Corvane.Game.Player;
using Corvane.Game.Quests.World;

namespace Corvane.Game.Quests.Watching;

/// <summary>
/// A lamp that the player lights, and that burns from then on. Where it first has to be screwed in one press begins that, and it goes
/// more quickly for whoever helps: left and right in turn, the mouse or the stick, or the same key again and again. Each one of a step
/// goes more quickly than the last.
/// </summary>
public sealed class Bulb : StepPart
{
    private const string Holds = "screw_in", Faster = "SCREW_FASTER";

    /// <summary>A stick counts from here; how far a count of the mouse and a press turn it.</summary>
    private const float LeastStick = 0.5f, TurnsOfMouse = 0.0028f, TurnsOfKey = 0.34f;

    /// <summary>Turns in a second by themselves.</summary>
    private const float TurnsOfHand = 0.7f;

    /// <summary>Turns between two squeaks and in a flicker, and the share of the way from which it flickers.</summary>
    private const float TurnsBetweenSqueaks = 0.5f, TurnsOfFlicker = 0.6f, FlickersFrom = 0.6f;

    /// <summary>Whoever turns it stands so far from below it, before what it hangs at.</summary>
    private const float FromBelow = 0.16f;

    /// <summary>Each one more needs so much less of the way.</summary>
    private const float LessForNext = 0.22f;

    /// <summary>The part that is turned, and what burns afterwards.</summary>
    [MustBeSet] public Transform? bulb;
    [MustBeSet] public SceneObject? burning;

    /// <summary>How often it has to be turned; 0 for a switch.</summary>
    public float turns;

    [Inject] private AudioManager _audio = null!;
    [Inject] private PlacesInReach _placesInReach = null!;

    private PlayerManager? _holder;
    private float _turned, _squeaked, _side;
    private bool _burns, _isBelow;

    /// <summary>Whether he has it in his hands.</summary>
    public bool IsTurned => _holder != null;

    public override bool IsInHand => IsTurned;

    public override bool MayLeave => !IsTurned && (!_burns || Step.Quest is not { status: QuestStatus.Active });

    internal override bool IsOffered => !_burns;

    internal override bool HasKey => !_burns;

    /// <summary>Whoever has done three knows how.</summary>
    private float Needed => turns * MathF.Max(0.3f, 1f - LessForNext * (Step.Progress?.current ?? 0));

    internal override bool OnKey()
    {
        if (turns <= 0f)
        {
            Light();
        }
        else if (_holder != null)
        {
            Turn(_isBelow ? TurnsOfKey : 0f);
        }
        else if (Player is { IsMovingToPosition: false, IsHeldByOthers: false } player)
        {
            (_holder, _side, _isBelow) = (player, 0f, false);
            HoldPlayer(player);
            Thing.Offer(Faster);
            player.MoveToPosition((bulb!.Position + Transform.Forward * FromBelow) with { Y = Transform.Position.Y }, () => Reach(player));
        }

        return true;
    }

    private void Reach(PlayerManager player)
    {
        if (_holder != player || !this.IsAlive())
        {
            return;
        }

        _isBelow = true;
        player.Transform.Rotation = Maths.Look(-Transform.Forward);
        if (player.Animator?.Playback is { } body)
        {
            body.Layers[ClipPlayer.StoryLayer].Parts = BodyParts.UpperBody;
            body.Play(Host.Animation.ClipOf(Holds), 0.12f, ClipPlayer.StoryLayer);
        }
    }

    protected override void OnStart() => burning!.SetActive(_burns);

    protected override void OnFrame()
    {
        base.OnFrame();
        if (!_isBelow || _holder is not { } player || Time.FrameTime <= 0f)
        {
            return;
        }

        PlayerInputs input = player.Input;
        float side = MathF.Abs(input.move.X) > LeastStick ? MathF.Sign(input.move.X) : 0f, by = TurnsOfHand * Time.FrameTime;
        if (side != 0f && side != _side)
        {
            _side = side;
            by += TurnsOfKey;
        }

        Turn(by + input.look.Length() * TurnsOfMouse * (input.IsMouse ? 1f : Time.FrameTime));
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        LetGo();
    }

    private protected override void OnInterrupted() => LetGo();

    private void Turn(float by)
    {
        _turned += by;
        bulb!.LocalRotation = Maths.Turn(_turned * 360f);
        if (_turned - _squeaked >= TurnsBetweenSqueaks)
        {
            _squeaked = _turned;
            _audio.PlaySFXAtPosition("TrolleyWheel", bulb.Position);
        }

        // It flickers before it burns.
        burning!.SetActive(_turned > Needed * FlickersFrom && _turned % TurnsOfFlicker > TurnsOfFlicker * 0.5f);
        if (_turned >= Needed)
        {
            LetGo();
            _placesInReach.EndWork(Thing);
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

        (_holder, _isBelow) = (null, false);
        if (player.IsAlive())
        {
            player.Animator?.Playback?.Layers[ClipPlayer.StoryLayer].FadeTo(0f, 0.25f);
            FreePlayer();
            player.ClearInputBuffer();
        }
    }
}
