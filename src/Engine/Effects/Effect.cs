using System.Numerics;

namespace Corvane.Engine.Effects;

/// <summary>An effect that is playing. Whoever started it may move it, stop it, or forget it.</summary>
public sealed class Effect
{
    internal const int MostBlades = 24;

    internal Effect(EffectRecipe recipe)
    {
        Recipe = recipe;
        Done = new bool[recipe.Lines.Count];
        Debt = new float[recipe.Lines.Count];
    }

    public EffectRecipe Recipe { get; }

    public Vector3 Place { get; set; }

    /// <summary>The other end of effects that lie between two places.</summary>
    public Vector3 OtherPlace { get; set; }

    /// <summary>The way a blow travels, or the way a body faces.</summary>
    public Vector3 Direction { get; set; }

    /// <summary>What it hangs on; it takes place and direction from there.</summary>
    public Transform? Carrier { get; set; }

    /// <summary>In the carrier's axes.</summary>
    public Vector3 CarrierOffset { get; set; }

    /// <summary>For lines that are painted with a colour of the moment.</summary>
    public Color Tint { get; set; } = Color.Parse("C8323C");

    /// <summary>Makes everything larger or smaller.</summary>
    public float Scale { get; set; } = 1f;

    /// <summary>How many pieces appear, against what the recipe says.</summary>
    public float Rate { get; set; } = 1f;

    /// <summary>Whether new pieces still appear.</summary>
    public bool IsEmitting { get; private set; } = true;

    /// <summary>Whether it goes on unseen, because what it belongs to isn't in the picture.</summary>
    public bool IsHidden { get; set; }

    /// <summary>Whether everything of it is over.</summary>
    public bool IsOver { get; internal set; }

    /// <summary>Seconds of game time and of real time since its start.</summary>
    internal float Age { get; set; }

    internal float RealAge { get; set; }

    /// <summary>Real seconds since it was stopped.</summary>
    internal float StoppedFor { get; set; }

    internal bool IsCleared { get; private set; }

    internal bool[] Done { get; }

    internal float[] Debt { get; }

    internal Vector3 LastPlace { get; set; }

    internal bool HasMoved { get; set; }

    /// <summary>Set while whoever draws sorts the effects.</summary>
    internal object? OrderMark { get; set; }

    /// <summary>Where grip and tip of a weapon were, the newest first.</summary>
    internal List<(Vector3 Grip, Vector3 Tip, float Age)> Blades { get; } = [];

    /// <summary>Real seconds since everything of it was over. Its last pieces may still fly for some of them.</summary>
    internal double OverSince { get; set; }

    /// <summary>From its beginning, as if it had never played.</summary>
    internal void Begin(Vector3 place, Vector3 direction)
    {
        Place = OtherPlace = place;
        Direction = direction;
        (Carrier, CarrierOffset, Scale, Rate) = (null, default, 1f, 1f);
        (Age, RealAge, StoppedFor) = (0f, 0f, 0f);
        (IsEmitting, IsOver, IsCleared, HasMoved) = (true, false, false, false);
        Array.Clear(Done);
        Array.Clear(Debt);
        Blades.Clear();
    }

    /// <summary>Lets what is there finish; with <paramref name="clear"/> it is gone at once.</summary>
    public void Stop(bool clear = false)
    {
        IsEmitting = false;
        IsCleared |= clear;
    }

    /// <summary>Tells where the weapon is in this frame, for its trail; a fist is a mere point.</summary>
    public void Sweep(Vector3 grip, Vector3 tip)
    {
        if (Blades.Count == MostBlades)
        {
            Blades.RemoveAt(MostBlades - 1);
        }

        Blades.Insert(0, (grip, tip, 0f));
    }
}
