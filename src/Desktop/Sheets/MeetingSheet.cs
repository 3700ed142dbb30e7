/*
 * Shows the named people and the townsfolk in the street, in two kinds of picture. First they
 * stand in rows of up to ten before a camera at walking distance, one file for each row. Then each
 * is drawn close up, 24 to a page, with the hour changing from row to row. Both kinds clear the
 * sheet's crowd, fill it through Add, which poses the bones, and then draw.
 */
using System.Numerics;
using Corvane.Desktop.Drawing;
using Corvane.Desktop.People;
using Corvane.Engine;
using Corvane.Engine.Animation;
using Corvane.Engine.Graphics;

namespace Corvane.Desktop.Sheets;

/// <summary>People in the street as the game shows them: from the player's camera, and face to face in the four lights of the day.</summary>
internal sealed class MeetingSheet : Sheet
{
    private const int InRow = 10, FaceColumns = 6, FaceRows = 4;

    private const float RowAway = 6.2f, FaceAway = 1.5f;

    /// <summary>
    /// The close-ups take an hour by their row without wrapping, so there must be at least FaceRows
    /// of them.
    /// </summary>
    private static readonly float[] s_hours = [8.5f, 14.5f, 17.8f, 21f];

    public override string Name => "meeting";

    public override void Draw(string folder)
    {
        using var cast = new Cast();
        foreach (string group in (string[])["named", "townsfolk"])
        {
            string[] ids = cast.IdsOf(group);
            using (var street = new WorldSheet(1280, 720, 1, 1))
            {
                for (int row = 0; row * InRow < ids.Length; row++)
                {
                    string[] here = [.. ids.Skip(row * InRow).Take(InRow)];
                    // These shapes are drawn together, so they stay loaded until the street
                    // picture is saved and are then released by hand.
                    PersonShape[] shapes = [.. here.Select(id => cast.Load(id, isFromAfar: true))];
                    street.Scene.Crowd.Clear();
                    for (int i = 0; i < shapes.Length; i++)
                    {
                        // Centres the row on the road: ten people stand from -3.33 to 3.33, 0.74
                        // apart, with each second one 0.9 further back to show between the others.
                        Vector3 place = WorldSheet.Road + new Vector3((i - (here.Length - 1) / 2f) * 0.74f, 0f, RowAway + i % 2 * 0.9f);
                        // Four degrees for each unit sideways turn the outer people inwards,
                        // towards the camera: at 3.33 the yaw is about 193.
                        Add(street, shapes[i], PersonModel.Near, place, 180f + (place.X - WorldSheet.Road.X) * 4f, cast.Standing(shapes[i].Model), default);
                    }

                    // The hours go round, so a fifth row has the light of the first.
                    street.Draw(0, 0, CameraView.Looking(WorldSheet.Road + new Vector3(0f, 2.2f, 0f), WorldSheet.Road + new Vector3(0f, 1.2f, 6f), 55f), HourOfDay.LightAt(s_hours[row % s_hours.Length]), "");
                    street.Save(Path.Combine(folder, $"street-{group}-{row + 1}.png"));
                    Array.ForEach(shapes, shape => shape.Dispose());
                }
            }

            using var faces = new WorldSheet(320, 240, FaceColumns, FaceRows);
            // Thirty people make a page of 24 and one of 6.
            for (int page = 0; page * FaceColumns * FaceRows < ids.Length; page++)
            {
                for (int i = 0; i < FaceColumns * FaceRows && page * FaceColumns * FaceRows + i < ids.Length; i++)
                {
                    using PersonShape shape = cast.Load(ids[page * FaceColumns * FaceRows + i]);
                    float eyes = shape.Model.EyeHeight * shape.Model.Scale;
                    Vector3 place = WorldSheet.Road + new Vector3(0f, 0f, 4f);
                    faces.Scene.Crowd.Clear();
                    // Neighbours are turned to opposite sides, with the gaze turned the opposite
                    // way too, so both sides of a face can be compared along a row.
                    Add(faces, shape, PersonModel.Portrait, place, i % 2 == 0 ? 152f : 206f, cast.PoseOf(shape.Model, "stand_rest", 0f), new Vector2(i % 2 == 0 ? 3f : -3f, 0f));
                    // Eye height is scaled with the person, so tall and small faces sit alike in
                    // their cells.
                    Vector3 face = place + new Vector3(0f, eyes - 0.06f, 0f);
                    faces.Draw(i % FaceColumns, i / FaceColumns, CameraView.Looking(face - new Vector3(0f, 0f, FaceAway), face, 26f), HourOfDay.LightAt(s_hours[i / FaceColumns]), shape.Model.Name);
                }

                faces.Save(Path.Combine(folder, $"faces-{group}-{page + 1}.png"));
            }
        }
    }

    private static void Add(WorldSheet sheet, PersonShape shape, int level, Vector3 place, float yaw, Pose pose, Vector2 gaze)
    {
        // The crowd hands out the room for the bones, WriteBones fills it, and LetHang then works
        // on what was written, so the order can't change.
        sheet.Scene.Crowd.Add(shape, level, place, new PersonLook { Gaze = gaze }, out Span<Matrix4x4> bones);
        shape.Model.WriteBones(pose, Matrix4x4.CreateRotationY(yaw * Maths.DegreesToRadians) * Matrix4x4.CreateTranslation(place), bones);
        Hanging.LetHang(shape.Model, bones);
    }
}
