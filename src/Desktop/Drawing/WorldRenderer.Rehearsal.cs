using System.Numerics;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Drawing;

/// <content>
/// A driver compiles a shader when something is first painted with it. That takes up to a tenth of a second, so it happens
/// behind the loading screen and not when the player turns round a corner. Textures of another kind count as another shader.
/// </content>
public sealed partial class WorldRenderer
{
    /// <summary>What movable things are made of: a texture of each kind.</summary>
    private static readonly string[] s_ofThings = ["surface/sheet", "surface/props", "surface/plaster", "gloss/plain"];

    private readonly HashSet<(SurfaceKind, SurfaceVariant, uint Texture)> _tried = [];
    private readonly HashSet<(SurfaceKind, SurfaceVariant)> _changed = [];

    /// <summary>Something that hardly changes its place among others, and something that always does.</summary>
    private SceneryMesh? _sample, _changingSample;

    /// <summary>Holds something small of everything that things are made of before the lens: no motorcycle may stand where somebody arrives, but soon he gets on one.</summary>
    private void AddSample(PropBatch props)
    {
        const float Size = 0.05f;
        if (_sample == null)
        {
            MeshData box = StandIn.Make();
            box.Parts = Array.ConvertAll(s_ofThings, material => new MeshPart(material, 0, box.Indices.Length));
            var prepared = new PreparedMesh(box);
            (_sample, _changingSample) = (new SceneryMesh(prepared), new SceneryMesh(prepared));
        }

        props.Add(_sample, Matrix4x4.CreateScale(Size) * Matrix4x4.CreateTranslation(_frame.Camera.Position + _frame.Camera.Forward), PropLook.Plain);
    }

    /// <summary>Paints one triangle with each shader that the scenery and the things here may need, and both skies.</summary>
    private void TryShaders(Scenery scenery)
    {
        if (_room == null && _tried.Add((SurfaceKind.Surface, SurfaceVariant.Moved, 0)))
        {
            DrawSky(true);
            DrawSky(false);
            _shafts.DrawInStreet(_world!, _frame.Camera, _frame.Light with { Shafts = 1f }, _frame.Aspect, _setShadows, _nothing);
        }

        SceneryMesh? lit = null;
        foreach (SceneryMesh mesh in scenery.Meshes)
        {
            TryShaders(mesh);
            lit ??= mesh.HasGroups ? mesh : null;
        }

        if (lit != null)
        {
            TryChanges(lit);
        }
    }

    /// <summary>With each period of the day meshes get other light.</summary>
    private void TryChanges(SceneryMesh mesh)
    {
        foreach ((SurfaceKind kind, SurfaceVariant variant, uint texture) in _tried)
        {
            if (variant > SurfaceVariant.Sunny || !_changed.Add((kind, variant)))
            {
                continue;
            }

            ShaderProgram shader = SurfaceOf(kind, variant);
            Begin(shader, kind, variant);
            shader.Set("picture", 0, texture);
            for (int i = 0; i < Card.ManyChanges; i++)
            {
                mesh.Use(i % 2, i % 2 + 1);
                mesh.UseShape();
                mesh.Draw(mesh.Parts[0] with { IndexCount = 3 });
            }
        }
    }

    private void TryShaders(SceneryMesh mesh)
    {
        foreach (MeshPart part in mesh.Parts)
        {
            (SurfaceKind kind, uint texture) = MaterialOf(part.Material);
            for (int group = 0; group < SeenTriangles.Groups; group++)
            {
                SurfaceVariant variant = mesh.IsInRoom ? RoomVariantOf(kind) : VariantOf(kind, group);
                if (_tried.Add((kind, variant, texture)))
                {
                    ShaderProgram shader = SurfaceOf(kind, variant);
                    Begin(shader, kind, variant);
                    shader.Set("picture", 0, texture);
                    mesh.Use(_frame.BakeFrom, _frame.BakeTo);
                    mesh.UseShape();
                    mesh.Draw(part with { IndexCount = 3 });
                }
            }
        }
    }
}
