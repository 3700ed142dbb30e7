/*
 * Draws two sheets of vehicles, each vehicle from two sides: motorcycles.png from the templates in
 * the game's assets, and traffic.png from a fixed list of meshes. Draw starts a host only to copy
 * the templates and read their parts; Show then places the meshes in the sheet's own scene and
 * draws one cell.
 */
using System.Numerics;
using Corvane.Desktop.Drawing;
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Game.Start;
using Corvane.Game.Vehicles;

namespace Corvane.Desktop.Sheets;

/// <summary>Every motorcycle from before and behind, and the vehicles that stand about.</summary>
internal sealed class VehicleSheet : Sheet
{
    private const int Columns = 3;

    private static readonly string[] s_traffic = ["jalak", "taksi", "kirim", "angkot", "becak"];

    /// <summary>
    /// Filled by Show under the mesh's name, so the second view and parts shared by vehicles load
    /// no file again.
    /// </summary>
    private readonly Dictionary<string, SceneryMesh> _meshes = [];

    public override string Name => "vehicles";

    public override void Draw(string folder)
    {
        string saves = Directory.CreateTempSubdirectory("corvane-sheet-").FullName;
        using (Host host = CorvaneGame.Create(saves, true))
        using (var sheet = new WorldSheet(420, 300, Columns, 4))
        {
            MotorcycleDataSO[] all = [.. host.Assets.KeysOf<MotorcycleDataSO>().Select(key => host.Assets.Get<MotorcycleDataSO>(key)!)];
            for (int i = 0; i < all.Length; i++)
            {
                SceneObject vehicle = host.World.Copy(all[i].vehicleTemplate!, null, WorldSheet.Road, Quaternion.Identity);
                List<MeshRenderer> parts = [];
                vehicle.GetAllBelow(parts);
                // Two rows of fronts lie above two rows of backs: vehicle 4 stands in column 1,
                // rows 1 and 3. The four rows hold six vehicles. The query runs inside Show, so
                // the copy must live until both calls are done.
                Show(sheet, i % Columns, i / Columns, all[i].displayName, 35f, 2.9f, 0.62f, parts.Select(part => (part.Mesh, part.Transform.ToWorld)));
                Show(sheet, i % Columns, i / Columns + 2, "", 150f, 2.9f, 0.62f, parts.Select(part => (part.Mesh, part.Transform.ToWorld)));
                vehicle.Destroy();
            }

            sheet.Save(Path.Combine(folder, "motorcycles.png"));
            for (int i = 0; i < s_traffic.Length; i++)
            {
                // Here the back lies right under the front: vehicle 4 takes column 1, rows 2 and
                // 3.
                Show(sheet, i % Columns, i / Columns * 2, s_traffic[i], 35f, 7f, 0.9f, [("vehicles/" + s_traffic[i], Matrix4x4.CreateTranslation(WorldSheet.Road))]);
                Show(sheet, i % Columns, i / Columns * 2 + 1, "", 150f, 7f, 0.9f, [("vehicles/" + s_traffic[i], Matrix4x4.CreateTranslation(WorldSheet.Road))]);
            }

            sheet.Save(Path.Combine(folder, "traffic.png"));
        }

        // Only after the using block, when the host that saves there is disposed.
        Directory.Delete(saves, true);
    }

    private void Show(WorldSheet sheet, int column, int row, string name, float yaw, float away, float height, IEnumerable<(string Mesh, Matrix4x4 Place)> parts)
    {
        // The scene is shared by all cells; without this the vehicle before would stand in the
        // picture.
        sheet.Scene.Props.Clear();
        foreach ((string mesh, Matrix4x4 place) in parts)
        {
            if (!_meshes.TryGetValue(mesh, out SceneryMesh? shape))
            {
                _meshes.Add(mesh, shape = new SceneryMesh(PreparedMesh.Load(Path.Combine(ContentFolder.Find(), mesh + ".mesh"))));
            }

            sheet.Scene.Props.Add(shape, place, PropLook.Plain);
        }

        Vector3 middle = WorldSheet.Road + Vector3.UnitY * height;
        Vector3 eye = middle + Vector3.Transform(Vector3.UnitZ, Maths.Turn(yaw, -12f)) * away;
        // The sun turns along with the camera, so both views are lit from the same side.
        sheet.Draw(column, row, CameraView.Looking(eye, middle, 40f), SkyLight.Studio with { SunYaw = yaw + 200f }, name);
    }
}
