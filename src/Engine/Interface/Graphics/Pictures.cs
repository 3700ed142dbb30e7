using System.Globalization;

namespace Corvane.Engine.Interface;

/// <summary>The drawn pictures of the game by name: things, marks, signs.</summary>
public sealed class Pictures
{
    private readonly Dictionary<string, Picture> _pictures = [];
    private readonly StillFile _stills;

    /// <summary>Reads the list of the built pictures: a line for a page (name, width, height), or for a picture on it.</summary>
    public Pictures(string folder, string stillsFile)
    {
        _stills = new StillFile(stillsFile);
        Picture? page = null;
        foreach (string line in File.ReadLines(Path.Combine(folder, "pictures.txt")))
        {
            string[] parts = line.Split(' ');
            int Number(int at) => int.Parse(parts[at], CultureInfo.InvariantCulture);
            if (parts[0] == "page")
            {
                page = new Picture(parts[1], Number(2), Number(3));
            }
            else
            {
                _pictures[parts[0]] = new Picture(parts[0], page!, Number(1), Number(2), Number(3), Number(4));
            }
        }
    }

    /// <summary>The picture of a name, or nothing.</summary>
    public Picture? Find(string name)
    {
        if (!_pictures.TryGetValue(name, out Picture? picture) && (picture = _stills.Find(name)) != null)
        {
            _pictures.Add(name, picture);
        }

        return picture;
    }

    public IEnumerable<string> Names => _pictures.Keys;

    /// <summary>Adds a picture that was made while the game runs; an older one of the same name goes.</summary>
    public void Add(Picture picture) => _pictures[picture.Name] = picture;
}
