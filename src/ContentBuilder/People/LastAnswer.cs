using System.Numerics;

namespace Corvane.ContentBuilder.People;

/// <summary>Skin, shirt and jacket ask for the same place on the body one after the other; only the first has to measure.</summary>
internal struct LastAnswer()
{
    private Vector3 _place = new(float.NaN);
    private float _distance;

    public readonly bool Knows(Vector3 place, out float distance)
    {
        distance = _distance;
        return place == _place;
    }

    public float Keep(Vector3 place, float distance)
    {
        (_place, _distance) = (place, distance);
        return distance;
    }
}
