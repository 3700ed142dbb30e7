namespace Corvane.ContentBuilder.People;

/// <summary>The four things that costumes swap, and the head that stays.</summary>
internal enum Part
{
    Head, Hair, Top, Bottom, Shoes,
}
