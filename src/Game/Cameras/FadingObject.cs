/*
 * Swaps the materials of a group of renderers for one see-through material and puts the old ones
 * back. Waking records each renderer's materials; swapping and restoring walk that record by
 * index, so the renderer list must keep its order and length after waking.
 */
using Corvane.Engine;
using Corvane.Engine.Graphics;

namespace Corvane.Game.Cameras;

/// <summary>Scenery that can be made see-through when it hides the player.</summary>
public sealed class FadingObject : Component
{
    /// <summary>Left empty: all on the object and below it.</summary>
    public List<Renderer> renderers = [];

    private Material[][] _originals = [];
    private bool _isTransparent;

    public void SwapToTransparent(Material? material)
    {
        if (_isTransparent || material == null)
        {
            return;
        }

        _isTransparent = true;
        for (int i = 0; i < renderers.Count; i++)
        {
            // The one material fills as many slots as were recorded: a renderer with three
            // materials gets it three times.
            renderers[i].SharedMaterials = [.. Enumerable.Repeat(material, _originals[i].Length)];
        }
    }

    public void RestoreOriginals()
    {
        if (!_isTransparent)
        {
            return;
        }

        _isTransparent = false;
        for (int i = 0; i < renderers.Count; i++)
        {
            renderers[i].SharedMaterials = _originals[i];
        }
    }

    protected override void OnWake()
    {
        if (renderers.Count == 0)
        {
            Object.GetAllBelow(renderers);
        }

        _originals = [.. renderers.Select(renderer => renderer.SharedMaterials)];
    }
}
