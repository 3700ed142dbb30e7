using Corvane.Engine.Content;
using Corvane.Engine.Sound;

namespace Corvane.Game.Talk.Voices;

/// <summary>Whose text sounds like which voice. They have syllables and no words.</summary>
public sealed class SpeechVoices : Asset
{
    public const string SharedKey = "sound/voices";

    /// <summary>The first is that of everybody who isn't named.</summary>
    public List<Voice> voices = [];

    private Dictionary<string, Voice>? _voices;

    /// <summary>Nobody changes it while playing.</summary>
    protected override bool KeepsChanges => true;

    public sealed class Voice
    {
        /// <summary>Its name among the game's sounds, for who is heard from where he stands.</summary>
        public string sound = "";
        public List<SoundClip> clip = [];

        /// <summary>The same people in a fight.</summary>
        public string grunt = "EnemyGrunt", hurt = "Hurt";

        /// <summary>As talks call them.</summary>
        public List<string> speakers = [];
    }

    public Voice Of(string speaker)
    {
        _voices ??= voices.SelectMany(static voice => voice.speakers.Select(one => (one, voice))).ToDictionary(static pair => pair.one, static pair => pair.voice);
        return _voices.GetValueOrDefault(speaker, voices[0]);
    }
}
