namespace Corvane.ContentBuilder.People;

/// <summary>How light falls on something.</summary>
internal enum Stuff
{
    Cloth, Skin, Hair, Eye,
}
