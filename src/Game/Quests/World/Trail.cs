using System.Numerics;
using Corvane.Engine;

namespace Corvane.Game.Quests.World;

/// <summary>Where somebody has just been, for those who come along behind or beside him.</summary>
internal sealed class Trail
{
    private const float Grain = 0.5f;
    private const int Longest = 80;

    private readonly List<Vector3> _places = [];

    public void Clear() => _places.Clear();

    public void Add(Vector3 place)
    {
        if (_places.Count == 0 || Vector3.Distance(_places[^1], place) >= Grain)
        {
            _places.Add(place);
            if (_places.Count > Longest)
            {
                _places.RemoveAt(0);
            }
        }
    }

    /// <summary>A place so many metres behind him on his way, or before him where he looks, and the direction there.</summary>
    public Vector3 Behind(Transform body, float metres, out Vector3 way)
    {
        way = Maths.Normalize(Maths.Level(Behind(body, metres - Grain) - Behind(body, metres + Grain)));
        way = way == Vector3.Zero ? body.Forward : way;
        return Behind(body, metres);
    }

    private Vector3 Behind(Transform body, float metres)
    {
        float back = _places.Count == 0 ? 0f : metres - Vector3.Distance(body.Position, _places[^1]);
        if (back <= 0f)
        {
            return body.Position - body.Forward * metres;
        }

        float index = _places.Count - 1 - back / Grain;
        if (index <= 0f)
        {
            // Before it began he came straight on.
            return _places[0] + index * Grain * (_places.Count > 1 ? Maths.Normalize(_places[1] - _places[0]) : body.Forward);
        }

        return Vector3.Lerp(_places[(int)index], _places[Math.Min((int)index + 1, _places.Count - 1)], index - (int)index);
    }
}
