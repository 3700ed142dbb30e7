using Corvane.Game.Talk.Voices;

namespace Corvane.Game.Fighters;

/// <content>Grunts and cries of whoever it is.</content>
public abstract partial class BaseCharacterAI
{
    private SpeechVoices.Voice? _voice;

    /// <summary>Who he is among those who have voices.</summary>
    private protected virtual string PersonId => "";

    private protected SpeechVoices.Voice Voice => _voice ??= Host.Assets.Get<SpeechVoices>(SpeechVoices.SharedKey)?.Of(PersonId) ?? new SpeechVoices.Voice();
}
