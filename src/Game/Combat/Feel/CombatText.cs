using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Combat.Attacks;
using Corvane.Game.Core.Audio;
using Corvane.Game.Fighters.Enemies;

namespace Corvane.Game.Combat.Feel;

/// <summary>A number or a word over a fight: it jumps up, rises and shrinks away, and is used again.</summary>
public sealed class CombatText : Component
{
    private const float Seconds = 0.8f, Rise = 0.7f, Above = 0.25f;

    /// <summary>The share of its time in which it shrinks away.</summary>
    private const float Leaving = 0.14f;

    /// <summary>What a blow has cost stays below the bar that shows it.</summary>
    private const float RiseOfDamage = 0.35f;

    /// <summary>In interface units: of somebody near the lens it would rise out of the picture, or into what is counted there.</summary>
    private const float BelowTop = 230f;

    [MustBeSet] public Label? label;

    [Inject] private DialogueNotices _notices = null!;
    [Inject] private UserInterface _interface = null!;

    /// <summary>Over whose head it stands, and whether it tells what helps.</summary>
    internal EnemyAI? Over { get; set; }

    internal bool IsAdvice { get; set; }

    private Action<CombatText>? _done;
    private Vector3 _place;
    private float _size, _rise;
    private double _start;

    public void Show(string text, Vector3 place, Color color, float size, bool isDamage, Action<CombatText> done)
    {
        (_place, _rise) = isDamage ? (place, RiseOfDamage) : (place + Vector3.UnitY * Above, Rise);
        (_size, _done, _start) = (size, done, Time.UnscaledNow);
        if (label != null)
        {
            label.Text = text;
            label.Color = color;
        }

        Object.SetActive(true);
        Place(0f);
    }

    protected override void OnLateFrame()
    {
        float age = (float)(Time.UnscaledNow - _start) / Seconds;

        // Whoever talks has no number of the last blow beside his head, and the sign of the next one is looked at.
        if (age >= 1f || _notices.Running != null || (!IsAdvice && Over is { IsDestroyed: false, IsComing: true }))
        {
            End();
            return;
        }

        Place(age);
    }

    internal void End()
    {
        Object.SetActive(false);
        (Over, IsAdvice) = (null, false);
        _done?.Invoke(this);
    }

    private void Place(float age)
    {
        float rise = 1f - (1f - age) * (1f - age);
        Vector3 place = _place + Vector3.UnitY * (rise * _rise), seen = _interface.ToScreen(place);
        float highest = _interface.ScreenSize.Y - BelowTop;
        Transform.Position = seen.Z > 0f && seen.Y > highest ? _interface.ToWorld(new Vector2(seen.X, highest), seen.Z) : place;

        // Half faded it would be a dark smudge: its rim is thicker than its strokes.
        float left = Maths.Clamp01((1f - age) / Leaving);
        Transform.LocalScale = new Vector3(_size * CharacterCombat.SizeSeenFrom(Host.Cameras.Main, Transform.Position) * (1f + 0.7f * MathF.Max(0f, 1f - age * 8f)) * left);
    }
}
