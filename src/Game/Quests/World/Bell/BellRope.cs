using Corvane.Engine;
using Corvane.Game.Core.Audio;
using Corvane.Game.Town;

namespace Corvane.Game.Quests.World.Bell;

/// <summary>
/// The rope of the school's bell. Whoever pulls while the bell comes towards him swings it higher, until what hangs in it
/// strikes; then the yard has something to say.
/// </summary>
public sealed class BellRope : StepPart
{
    private const string Pull = "BELL_PULL", Wait = "BELL_WAIT";

    /// <summary>What one pull adds, and how much more each further one: nobody pulls in vain for ever.</summary>
    private const float Degrees = 14f, More = 1.5f;

    /// <summary>After so many pulls the arms know the beat, whatever the ears say: none brakes the bell any more.</summary>
    private const int KnowsTheBeatAfter = 8;

    /// <summary>The arms have to come up again; and what has struck is listened to.</summary>
    private const double SecondsBetween = 0.45, Listens = 1.8;

    /// <summary>What can hang in the bell, by the talk that follows.</summary>
    public List<BellStriker> strikers = [];
    public string ropeSound = "BellRope";

    [Inject] private AudioManager _audio = null!;
    [Inject] private Hands _carried = null!;

    private HangingBell? _bell;
    private double _pulled, _struck = double.NaN;
    private int _pulls;
    private bool _hasBegun;

    private BellStriker? Striker => strikers.Find(one => one.talk == Step.Spawn.talk);

    internal override bool HasKey => Striker != null && _bell != null && !(Time.Now - _struck > Listens);

    internal override bool OnKey()
    {
        if (!double.IsNaN(_struck) || Time.Now - _pulled < SecondsBetween)
        {
            return false;
        }

        if (_pulls == 0)
        {
            _bell!.Hang(Striker!.thing);
            if (_carried.Thing == Striker.thing)
            {
                _carried.Give();
            }
        }

        _pulled = Time.Now;
        _bell!.Pull(Strength(_pulls++, _bell.IsComing));
        _audio.PlaySFXAtPosition(ropeSound, _bell.Transform.Position);
        return true;
    }

    /// <summary>What a pull adds to the bell's swing; below 0 it goes along with a bell that swings away.</summary>
    internal static float Strength(int pulls, bool isComing) => (Degrees + More * pulls) * (isComing || pulls < KnowsTheBeatAfter ? 1f : -1f);

    protected override void OnDisable()
    {
        base.OnDisable();
        if (_pulls > 0 && Step.Spawn is { IsGoal: false } && _bell.IsAlive())
        {
            // What didn't sound right is taken out again.
            _bell.Hang("");
        }
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        _bell = _bell.IsAlive() ? _bell : World.Find<HangingBell>();
        if (_bell == null || Thing.IsDone || Thing.IsTalking)
        {
            return;
        }

        Thing.Offer(_bell.IsComing ? Pull : Wait);
        if (_pulls > 0 && double.IsNaN(_struck) && Striker is { } striker && _bell.Reach >= striker.degrees)
        {
            _struck = Time.Now;
            _audio.PlaySFXAtPosition(striker.sound, _bell.Transform.Position);
        }
        else if (!_hasBegun && Time.Now - _struck > Listens && Thing.IsPlayerInRange)
        {
            _hasBegun = true;
            Thing.GoOn();
        }
    }
}

/// <summary>Something that somebody hangs into a bell.</summary>
public sealed class BellStriker
{
    /// <summary>What the yard says to it.</summary>
    public string talk = "";
    public string thing = "";
    public string sound = "";

    /// <summary>How high the bell has to swing for it.</summary>
    public float degrees = 26f;
}
