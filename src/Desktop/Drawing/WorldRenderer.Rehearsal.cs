using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Drawing;

/// <content>
/// A driver compiles a shader when something is first painted with it. That takes up to a tenth of a second, so it happens
/// behind the loading screen and not when the player turns round a corner. Textures of another kind count as another shader.
/// </content>
public sealed partial class WorldRenderer
{
    private readonly HashSet<(SurfaceKind, SurfaceVariant, uint Texture)> _tried = [];

    /// <summary>Paints one triangle with each shader that the scenery here may need, and both skies.</summary>
    private void TryShaders(Scenery scenery)
    {
        if (_room == null && _tried.Add((SurfaceKind.Surface, SurfaceVariant.Moved, 0)))
        {
            DrawSky(true);
            DrawSky(false);
            _shafts.DrawInStreet(_world!, _frame.Camera, _frame.Light with { Shafts = 1f }, _frame.Aspect, _setShadows, _nothing);
        }

        foreach (SceneryMesh mesh in scenery.Meshes)
        {
            TryShaders(mesh);
        }
    }

    private void TryShaders(SceneryMesh mesh)
    {
        foreach (MeshPart part in mesh.Parts)
        {
            (SurfaceKind kind, uint texture) = MaterialOf(part.Material);
            for (int group = 0; group < SeenTriangles.Groups; group++)
            {
                SurfaceVariant variant = mesh.IsInRoom ? SurfaceVariant.Room : VariantOf(kind, group);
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
