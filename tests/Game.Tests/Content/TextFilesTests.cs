/*
 * Puts one slip at a time into a copy of the game's own text files and checks that TextFilesCheck
 * tells it with the right file, line and words. Each row names a file, a piece of it, what
 * replaces the piece and a part of the expected message. The pieces have to occur in the real
 * files, so a change to those can call for a new row here.
 */
using Corvane.ContentBuilder.Checking;
using Corvane.Engine.Content;

namespace Corvane.Game.Tests.Content;

public sealed class TextFilesTests : IDisposable
{
    private readonly string _folder = Directory.CreateTempSubdirectory("corvane-texts-").FullName;

    public void Dispose() => Directory.Delete(_folder, true);

    /// <summary>The game's own files, each with one slip of the hand.</summary>
    [Theory]
    [InlineData("effects/effects.txt", "paint gold", "paint", "there is no colour 'core'")]
    [InlineData("interface/icons.txt", "cloud-sun", "cloud-son", "the icon font has no 'cloud-son'")]
    [InlineData("interface/things.txt", "picture bandage", "picture", "a picture has one name")]
    [InlineData("people/cast.txt", "wear  shirt", "wear  shrit", "there is no garment 'shrit'")]
    [InlineData("people/cast.txt", "person dito", "person haryo", "there is a person 'haryo' above already")]
    [InlineData("people/wardrobe.txt", "hair ", "hiar ", "'hiar' means nothing here")]
    [InlineData("props/things.txt", "box ", "bix ", "nobody knows how to build 'bix'")]
    [InlineData("rooms/pictures.txt", "4A3A33 r", "4A3A3 r", "'4A3A3' is no colour")]
    [InlineData("rooms/things.txt", "cushion ", "cushion x", "'cushion' has too few numbers")]
    [InlineData("rooms/rooms.txt", "window S:1.5", "window S:99999", "the wall S is 6 m long, not 99999")]
    [InlineData("rooms/rooms.txt", "poster E:2.75 pic=", "poster E:2.75 pics=", "'pics=' says nothing about 'poster'; is 'pic' meant?")]
    [InlineData("shaders/blur.fs", "step1 * 1.4", "stepl * 1.4", "there is no 'stepl'")]
    [InlineData("shaders/blur.fs", "* 0.22;", "* 0.22", "something is missing between '0.22' and 'c'")]
    [InlineData("sound/effects.txt", "sound ", "suond ", "'suond' begins nothing; write 'sound NAME' or 'drum NAME'")]
    [InlineData("sound/drums.txt", "noise ", "niose ", "there is no layer 'niose'")]
    public void A_slip_is_told_with_its_line(string file, string sound, string wrong, string expected)
    {
        string content = Path.Combine(ContentFolder.Find(), "data");
        // Besides the file's own folder, clips and rooms come along in every row. For a file in
        // rooms that folder is copied twice, which is why the copy below may overwrite.
        foreach (string name in (string[])[Path.GetDirectoryName(file)!, "clips", "rooms"])
        {
            Directory.CreateDirectory(Path.Combine(_folder, name));
            foreach (string source in Directory.EnumerateFiles(Path.Combine(content, name)))
            {
                File.Copy(source, Path.Combine(_folder, name, Path.GetFileName(source)), true);
            }
        }

        string path = Path.Combine(_folder, file);
        string[] lines = File.ReadAllLines(path);
        // Takes the first line that holds the piece and isn't a comment. If there is none, the
        // index is -1 and the next line throws, so a row that no longer fits its file can't pass.
        int at = Array.FindIndex(lines, line => !line.StartsWith('#') && line.Contains(sound));
        lines[at] = lines[at].Replace(sound, wrong);
        File.WriteAllLines(path, lines);
        // Only the first problem counts; others that follow from the slip are let through. With no
        // problem at all the index throws.
        ContentProblem problem = TextFilesCheck.Run(_folder, Path.GetDirectoryName(file)!)[0];
        Assert.Equal((file, at + 1), (problem.File, problem.Line));
        Assert.Contains(expected, problem.Text);
    }
}
