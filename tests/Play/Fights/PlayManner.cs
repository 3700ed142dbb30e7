namespace Corvane.Play.Fights;

/// <summary>How a model player fights.</summary>
public enum PlayManner
{
    /// <summary>Looks, and answers each blow rightly and nearly in time.</summary>
    Careful,

    /// <summary>Looks too, but late, and every second answer is wrong.</summary>
    Clumsy,

    /// <summary>The careful one, who also knows what each type asks for.</summary>
    Knowing,

    /// <summary>The careful one, who also does what his style is made for.</summary>
    Schooled,

    /// <summary>Guards each blow in time, and only strikes back.</summary>
    Guarding,

    /// <summary>Rolls aside from each blow, and only strikes whoever has missed him.</summary>
    Stepping,

    /// <summary>Strikes whoever raises a hand against him, and defends himself against nothing.</summary>
    Beginning,

    /// <summary>Defends himself against nothing, and uses what throws people down.</summary>
    Throwing,

    /// <summary>Only the left button.</summary>
    Hammer,

    /// <summary>Only the right button.</summary>
    SpecialHammer,

    /// <summary>Always the same string, three times left and once right, and no eye for anything else.</summary>
    Rhythm,

    /// <summary>Three times left, once right, then his guard up for a second, and no eye for anything.</summary>
    GuardedRhythm,

    /// <summary>Rolls all the time, and strikes in between.</summary>
    BlindRoller,

    /// <summary>Rolls all the time, and uses the right button in between.</summary>
    SpecialRoller,

    /// <summary>Runs about while his friends fight.</summary>
    Runner,

    /// <summary>Holds his guard up.</summary>
    Turtle,

    /// <summary>Holds his guard up, and lets go now and then to strike.</summary>
    StrikingTurtle,

    /// <summary>Never walks, and hammers on whoever comes near.</summary>
    Waiting,
}
