using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Physics;
using Corvane.Game.Combat.Blows;
using Corvane.Game.Core.Audio;

namespace Corvane.Game.Combat.Hazards;

/// <summary>Wet, soapy ground: whoever fights on it slides on where he wanted to stop, and who turns too quickly falls.</summary>
public sealed class SoapyGround : Component
{
    private const double SecondsBetweenLooks = 0.5, SecondsBetweenFalls = 5.0;

    /// <summary>How quickly the feet bite, how much of the way they slide on, and how fast at most.</summary>
    private const float Bite = 1.7f, Share = 0.65f, Fastest = 3f;

    /// <summary>A change of pace in metres a second that nobody stands through, and how long one lies.</summary>
    private const float Falls = 3.8f, Lies = 0.5f;

    public float radius = 6f;

    [Inject] private AudioManager _audio = null!;

    private readonly List<FighterBody> _fighters = [];
    private readonly Dictionary<FighterBody, Slide> _slides = [];
    private double _lookedAt = double.NegativeInfinity;

    private sealed class Slide
    {
        public Vector3 WasAt, Pace, Extra;
        public double FallsAgain;
    }

    /// <summary>Raised for whoever loses his feet.</summary>
    public event Action<FighterBody>? Slipped;

    protected override void OnFrame()
    {
        if (Time.FrameTime <= 0f)
        {
            return;
        }

        if (Time.Now - _lookedAt > SecondsBetweenLooks)
        {
            _lookedAt = Time.Now;
            _fighters.Clear();
            World.FindAll(_fighters);
        }

        foreach (FighterBody fighter in _fighters)
        {
            if (fighter.IsAlive() && fighter.Get<CharacterBody>() is { Enabled: true } body)
            {
                LetSlide(fighter, body);
            }
        }
    }

    private void LetSlide(FighterBody fighter, CharacterBody body)
    {
        Vector3 place = body.Transform.Position;
        if (!_slides.TryGetValue(fighter, out Slide? slide))
        {
            _slides[fighter] = slide = new Slide { WasAt = place };
        }

        Vector3 own = Maths.Level(place - slide.WasAt) / Time.FrameTime - slide.Extra;
        slide.WasAt = place;
        if (own.Length() > 12f || fighter.IsDown || Maths.Level(place - Transform.Position).Length() > radius)
        {
            (slide.Pace, slide.Extra) = (Vector3.Zero, Vector3.Zero);
            return;
        }

        slide.Pace = Vector3.Lerp(slide.Pace, own, MathF.Min(1f, Bite * Time.FrameTime));
        Vector3 gap = slide.Pace - own;
        if (gap.Length() > Falls && Time.Now > slide.FallsAgain && fighter.Get<IDamageable>() is { } victim)
        {
            slide.FallsAgain = Time.Now + SecondsBetweenFalls;
            _audio.PlaySFXAtPosition("Skid", place);
            victim.ApplyKnockdown(new HitData { HitDirection = Maths.Normalize(-slide.Pace), OverrideHitSound = "", OverrideHitVFX = "" }, true, Lies);
            Host.Effects.Play("Slosh", place, Maths.Normalize(slide.Pace));
            Slipped?.Invoke(fighter);
            return;
        }

        slide.Extra = Maths.Normalize(gap) * MathF.Min(Fastest, gap.Length() * Share);
        body.Move(slide.Extra * Time.FrameTime);
        slide.WasAt = place;
    }
}
