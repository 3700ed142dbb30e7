using Corvane.Engine.Animation;

namespace Corvane.Game.Combat.Attacks;

/// <content>What is heard of a blow before it lands.</content>
public abstract partial class CharacterCombat
{
    /// <summary>A swing is loudest after so many seconds: whoever dodges by ear dodges at contact.</summary>
    private const float SwingLead = 0.13f;

    private Action? _swing;

    /// <summary>Lets a blow be heard just before it lands, wherever in its clip that is and however fast it plays.</summary>
    private void AddSwing(ClipState state, float contact)
    {
        float length = state.Clip?.Length ?? 0f;
        float share = length > 0f ? contact - SwingLead * state.Speed / length : 0f;
        if (share > 0f)
        {
            state.Events.Add(share, _swing ??= SoundSwing);
        }
        else
        {
            SoundSwing();
        }
    }

    private void SoundSwing() => _audio.PlaySFXAtPosition(_currentAttack is { SwingSound.Length: > 0 } attack ? attack.SwingSound : "Woosh", Transform.Position);
}
