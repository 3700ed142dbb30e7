namespace Corvane.ContentBuilder.People;

/// <summary>What eyes, brows and mouth do: how far the lids are open, brows raised, drawn together, corners up, mouth open, teeth shown, one corner and one brow above the other.</summary>
internal readonly record struct Expression(float Lid, float Raise, float Anger, float Smile, float Open, bool Teeth = false, float Skew = 0f)
{
    public static readonly Expression Calm = new(0.87f, 0f, 0f, 0.28f, 0f);
    public static readonly Expression Smiling = new(0.89f, 0.1f, 0f, 0.85f, 0f);
    public static readonly Expression Smirk = new(0.9f, 0.05f, 0.2f, 0.5f, 0f, Skew: 1f);
    public static readonly Expression Laugh = new(0.9f, 0.3f, 0f, 1f, 0.8f);
    public static readonly Expression Stern = new(0.88f, -0.1f, 0.5f, -0.15f, 0f);
    public static readonly Expression Rage = new(0.88f, -0.3f, 1f, -0.5f, 0.55f, true);
    public static readonly Expression Surprise = new(1.12f, 1f, -0.3f, -0.1f, 0.9f);
    public static readonly Expression Sad = new(0.8f, 0.2f, -1f, -0.9f, 0f);

    public static readonly IReadOnlyDictionary<string, Expression> Named = new Dictionary<string, Expression>
    {
        ["calm"] = Calm, ["smile"] = Smiling, ["smirk"] = Smirk, ["laugh"] = Laugh, ["stern"] = Stern, ["rage"] = Rage,
        ["surprise"] = Surprise, ["sad"] = Sad, ["blink"] = Calm with { Lid = 0f },
    };
}
