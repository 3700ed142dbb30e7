/*
 * Turns off the renderers of figures outside the picture that share a Person with one inside it,
 * and keeps them in a list so that Show can turn the same ones on again.
 */
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Quests.World;

/// <summary>Nobody is there twice: hides whoever looks like somebody who belongs to a picture, until that is over.</summary>
internal sealed class Doubles(SceneObject picture)
{
    private readonly List<Renderer> _hidden = [];

    internal void Hide()
    {
        List<PersonFigure> own = [], all = [];
        List<Renderer> parts = [];
        picture.GetAllBelow(own, true);
        picture.World.FindAll(all);
        foreach (PersonFigure other in all)
        {
            if (!own.Contains(other) && own.Exists(one => one.Person == other.Person))
            {
                other.Object.GetAllBelow(parts);
                // Only what is enabled now is noted, so Show leaves alone what was already off.
                _hidden.AddRange(parts.Where(static part => part.Enabled));
                parts.Clear();
            }
        }

        _hidden.ForEach(static part => part.Enabled = false);
    }

    internal void Show()
    {
        foreach (Renderer part in _hidden)
        {
            // Renderers may have been destroyed since Hide.
            if (part.IsAlive())
            {
                part.Enabled = true;
            }
        }

        _hidden.Clear();
    }
}
