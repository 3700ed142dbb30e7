using System.Numerics;

namespace Corvane.Game.Talk.Staging;

/// <summary>One picture as it is wished for: the search may bring it closer and turn it about what it shows.</summary>
/// <param name="Camera">Where it is taken from, if nothing is in the way.</param>
/// <param name="Middle">What it shows: a face, a thing, the middle of several.</param>
/// <param name="High">How much of the world is seen from top to bottom at that distance, in metres.</param>
/// <param name="Place">Where in the picture that lies: shares of half the picture, to the right and up.</param>
/// <param name="Upper">For what lies in somebody's hands: the way that is up in the picture. Then it is taken from there or not at all.</param>
internal readonly record struct Shot(string Name, Vector3 Camera, Vector3 Middle, float High, Vector2 Place, Vector3? Upper = null)
{
    /// <summary>Who stands between the lens and the face, and belongs to the picture's rim.</summary>
    public StageActor? Listener { get; init; }

    /// <summary>How much of the picture's width he may take, in percent.</summary>
    public float MostOfListener { get; init; }

    /// <summary>Whether something of him has to be seen.</summary>
    public bool ShowsListener { get; init; }

    /// <summary>The way from the middle to the lens in the last picture of the same people; nothing without one. From elsewhere one sees something new.</summary>
    public Vector3 Unlike { get; init; }

    /// <summary>How far the search may go round, in degrees.</summary>
    public float MostTurn { get; init; } = 38f;
}
