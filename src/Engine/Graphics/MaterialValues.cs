/*
 * Keeps a material's values as pairs of a name and a Vector4. Colours, numbers and switches are
 * only ways to write and read that one vector, so they share their names: a number set under a
 * colour's name replaces the colour. Lookups go through Find, and only SetVector adds a pair,
 * after Find came back empty, so a name stands in the list once.
 */
using System.Numerics;

namespace Corvane.Engine.Graphics;

/// <summary>Values of a material by their names. Reading one that isn't there gives a neutral answer.</summary>
public sealed class MaterialValues
{
    private readonly List<(string Name, Vector4 Value)> _values = [];

    public int Count => _values.Count;

    public bool Has(string name) => Find(name) >= 0;

    public Color GetColor(string name) => GetVector(name) is var v ? new Color(v.X, v.Y, v.Z, v.W) : default;

    public void SetColor(string name, Color color) => SetVector(name, color.Rgba);

    public void SetNumber(string name, float value) => SetVector(name, new Vector4(value, 0f, 0f, 0f));

    public Vector4 GetVector(string name) => Find(name) is >= 0 and var at ? _values[at].Value : Vector4.Zero;

    public void SetVector(string name, Vector4 value)
    {
        int at = Find(name);
        if (at >= 0)
        {
            _values[at] = (name, value);
        }
        else
        {
            _values.Add((name, value));
        }
    }

    public void Switch(string name, bool isOn) => SetNumber(name, isOn ? 1f : 0f);

    /// <summary>
    /// A missing name reads as zero and so counts as off. Has tells it apart from a switch turned
    /// off, which stays in the list with 0.
    /// </summary>
    public bool IsOn(string name) => GetVector(name).X > 0f;

    public bool Remove(string name)
    {
        int at = Find(name);
        if (at >= 0)
        {
            _values.RemoveAt(at);
        }

        return at >= 0;
    }

    public void Clear() => _values.Clear();

    /// <summary>Takes over all values of another; own ones of other names stay.</summary>
    public void CopyFrom(MaterialValues other)
    {
        foreach ((string name, Vector4 value) in other._values)
        {
            SetVector(name, value);
        }
    }

    /// <summary>
    /// Compares names exactly, case included; −1 if there is none.
    /// </summary>
    private int Find(string name)
    {
        for (int i = 0; i < _values.Count; i++)
        {
            if (_values[i].Name == name)
            {
                return i;
            }
        }

        return -1;
    }
}
