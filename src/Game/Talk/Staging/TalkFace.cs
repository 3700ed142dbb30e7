using Corvane.Engine.Graphics;

namespace Corvane.Game.Talk.Staging;

/// <summary>The faces of talk files in what a face can show.</summary>
internal static class TalkFace
{
    public static (Eyes Eyes, Mouth Mouth) Of(string name) => name switch
    {
        "smile" => (Eyes.Rest, Mouth.Smile),
        "soft" => (Eyes.Half, Mouth.Smile),
        "flat" => (Eyes.Half, Mouth.Rest),
        "stern" => (Eyes.Rage, Mouth.Sad),
        "rage" => (Eyes.Rage, Mouth.Rage),
        "shout" => (Eyes.Surprise, Mouth.Open),
        "surprise" => (Eyes.Surprise, Mouth.Round),
        "sad" => (Eyes.Sad, Mouth.Sad),
        "worry" => (Eyes.Sad, Mouth.Ajar),
        "cold" => (Eyes.Half, Mouth.Sad),
        "proud" => (Eyes.Happy, Mouth.Smile),
        "shut" => (Eyes.Blink, Mouth.Smile),
        "chew" => (Eyes.Half, Mouth.Ajar),
        _ => (Eyes.Rest, Mouth.Rest),
    };

    /// <summary>What raises the brows of somebody calm who asks or calls something, and of whoever hears it.</summary>
    public const string Question = "question";

    /// <summary>What a face that was calm says to another one that speaks; nothing where it stays calm.</summary>
    public static (Eyes Eyes, Mouth Mouth)? AnswerTo(string name) => name switch
    {
        "smile" or "soft" => (Eyes.Rest, Mouth.Smile),
        "proud" or "stern" or "cold" => (Eyes.Half, Mouth.Rest),
        "rage" or "shout" or "surprise" or Question => (Eyes.Surprise, Mouth.Rest),
        "sad" or "worry" => (Eyes.Sad, Mouth.Rest),
        _ => null,
    };

    /// <summary>How a mouth stays while its words hang in the air: a question waits with parted lips, a happy shout with all teeth. Nothing where it closes.</summary>
    public static Mouth? AfterWords(string name, char last) => (last, name) switch
    {
        ('!', "smile" or "proud") => Mouth.Laugh,
        ('!', "stern") => Mouth.Rage,
        ('?' or '!', not ("sad" or "cold" or "shut" or "chew" or "surprise" or "shout" or "rage")) => Mouth.Ajar,
        _ => null,
    };

    /// <summary>What lips do with a letter; nothing where they keep what they did.</summary>
    public static Mouth? OfLetter(char letter) => char.ToLowerInvariant(letter) switch
    {
        'a' => Mouth.Open,
        'e' or 'i' or 'o' or 'u' => Mouth.Ajar,
        'm' or 'b' or 'p' or '.' or '!' or '?' or ',' => Mouth.Rest,
        _ => null,
    };
}
