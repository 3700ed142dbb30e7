namespace Corvane.ContentBuilder.Town;

/// <summary>How closely a thing is going to be looked at.</summary>
public enum Detail
{
    Near,
    Middle,
    Far,
}
