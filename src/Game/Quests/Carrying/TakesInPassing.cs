using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Game.Core.Audio;
using Corvane.Game.Quests.World;
using Corvane.Game.Things;
using Corvane.Game.Vehicles;

namespace Corvane.Game.Quests.Carrying;

/// <summary>
/// Somebody at the roadside who holds out his hand: whoever passes near enough, and not too fast to be thanked, has brought what he
/// waits for, without getting off. Calls: when=fast, and when=thanks.
/// </summary>
public sealed class TakesInPassing : StepPart
{
    private const float WavesWithin = 30f, Missed = 1.5f;

    /// <summary>What he gets, a thing for hands.</summary>
    public string thing = "tiffin";

    /// <summary>How near one has to pass, and how fast at most, in metres a second.</summary>
    public float within = 3.4f;
    public float speed = 9f;

    public ClipTransition? waves;
    public string sound = "";

    [Inject] private MotorcycleManager _ride = null!;
    [Inject] private AudioManager _audio = null!;

    private bool _hasWaved, _isPast;

    /// <summary>He hasn't got it by key.</summary>
    internal override bool IsOffered => false;

    protected override void OnFrame()
    {
        base.OnFrame();
        if (!Step.IsOpen || Thing.IsDone || Person.clips is not { } body)
        {
            return;
        }

        if (!_hasWaved && IsPlayerWithin(WavesWithin))
        {
            _hasWaved = true;
            Gesture(body, waves, 1.6f);
        }

        if (!IsPlayerWithin(within))
        {
            _isPast &= IsPlayerWithin(within + Missed);
        }
        else if (_ride.Speed <= speed)
        {
            HeldThing.Give(body, thing);
            _audio.PlaySFXAtPosition(sound, Transform.Position);
            Say("thanks");
            Finish();
        }
        else if (!_isPast)
        {
            _isPast = true;
            Say("fast");
        }
    }
}
