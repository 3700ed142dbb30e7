namespace Corvane.ContentBuilder.People;

/// <summary>What eyes, brows and mouth do: how far the lids are open, brows raised, drawn together, corners up, mouth open, teeth shown, one corner and one brow above the other.</summary>
internal readonly record struct Expression(float Lid, float Raise, float Anger, float Smile, float Open, bool Teeth = false, float Skew = 0f)
{
    public static readonly Expression Calm = new(0.80f, 0f, 0f, 0.36f, 0f);
    public static readonly Expression Smiling = new(0.80f, 0.2f, 0f, 0.85f, 0f);
    public static readonly Expression Smirk = new(0.78f, 0.05f, 0.1f, 0.5f, 0f, Skew: 1f);
    public static readonly Expression Laugh = new(0.9f, 0.3f, 0f, 1.1f, 0.95f);
    public static readonly Expression Stern = new(0.76f, -0.1f, 0.5f, -0.15f, 0f);
    public static readonly Expression Rage = new(0.84f, -0.3f, 1f, -0.5f, 0.7f, true);
    public static readonly Expression Surprise = new(1.1f, 1f, -0.1f, -0.1f, 0.9f);
    public static readonly Expression Sad = new(0.78f, 0.25f, -1f, -0.75f, 0f);

    public static readonly IReadOnlyDictionary<string, Expression> Named = new Dictionary<string, Expression>
    {
        ["calm"] = Calm, ["smile"] = Smiling, ["smirk"] = Smirk, ["laugh"] = Laugh, ["stern"] = Stern, ["rage"] = Rage,
        ["surprise"] = Surprise, ["sad"] = Sad, ["blink"] = Calm with { Lid = 0f },
    };
}
