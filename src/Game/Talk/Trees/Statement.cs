using Corvane.Engine.Localisation;
using Corvane.Engine.Sound;

namespace Corvane.Game.Talk.Trees;

/// <summary>What somebody says.</summary>
public sealed class Statement
{
    private SpokenText? _plain;

    public string text = "";
    public SoundClip? audio;

    /// <summary>A table and an entry of the game's texts, parted by a comma. Then the text there is said.</summary>
    public string meta = "";

    /// <summary>The line as it is said in each language, where a talk's file has it.</summary>
    internal SpokenText[] Spoken { get; init; } = [];

    public SpokenText In(Texts texts)
    {
        if (meta.Length > 0)
        {
            int comma = meta.IndexOf(',');
            return SpokenText.Read(comma < 0 ? texts.Get(meta, fallback: text) : texts.Get(meta[(comma + 1)..].Trim(), meta[..comma].Trim(), fallback: text));
        }

        return Spoken.Length > 0 ? Spoken[Math.Min(texts.Language, Spoken.Length - 1)] : _plain ??= SpokenText.Read(text);
    }
}
