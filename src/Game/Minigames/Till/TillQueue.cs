using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Minigames.Till;

/// <summary>Those who stand in line at the till: one pays, two wait behind him, so that one sees whom one gets.</summary>
public sealed class TillQueue : Component
{
    private const string Customer = "places/customer";

    /// <summary>From where the first one stands, in metres to the right and ahead as they look; the last is out of the picture.</summary>
    private static readonly Vector3[] s_places = [Vector3.Zero, new(0.62f, 0f, -0.85f), new(-0.75f, 0f, -1.05f), new(1.35f, 0f, -0.8f)];
    private static readonly Vector3 s_exit = new(-1.6f, 0f, -0.1f);

    private readonly List<TillBody> _line = [];

    /// <summary>Who stands at the till, also while he leaves.</summary>
    public Transform? First { get; private set; }

    /// <summary>Whoever comes next, by the name of his model; he joins the line at its end.</summary>
    public void Join(string body)
    {
        TillBody joined = World.Copy(Host.Assets.Get<Template>(Customer)!, Transform, active: false).Get<TillBody>()!;
        joined.Get<PersonFigure>()!.Person = body;
        bool isSeen = _line.Count > 0 || First != null;
        joined.Transform.Place(Place(isSeen ? s_places.Length - 1 : 1), Transform.Rotation);
        joined.Object.SetActive(true);
        _line.Add(joined);
        StepUp(1);
    }

    /// <summary>Calls the next one to the till.</summary>
    public void Call()
    {
        if (_line.Count > 0)
        {
            First = _line[0].Transform;
            StepUp(0);
            _line.RemoveAt(0);
            StepUp(1);
        }
    }

    /// <summary>Whoever has been served goes, and is gone behind the shelf.</summary>
    public void Dismiss()
    {
        if (First is { } served && served.IsAlive())
        {
            served.Object.Get<TillBody>()!.Leave(Transform.PointToWorld(s_exit));
        }

        First = null;
    }

    public void Clear()
    {
        for (int i = Transform.Children.Count - 1; i >= 0; i--)
        {
            Transform.Children[i].Object.Destroy();
        }

        _line.Clear();
        First = null;
    }

    private void StepUp(int from)
    {
        for (int i = 0; i < _line.Count; i++)
        {
            _line[i].GoTo(Place(Math.Min(i + from, s_places.Length - 1)), Transform.Forward);
        }
    }

    private Vector3 Place(int number) => Transform.PointToWorld(s_places[number]);
}
