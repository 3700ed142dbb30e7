using System.Numerics;
using Corvane.Engine.Graphics;
using Corvane.Engine.Input;

namespace Corvane.Engine.Interface;

/// <summary>
/// Everything between the player and the game: canvases, pointer, focus, screens and texts. All its places are interface
/// units with the origin in the lower left corner, whatever the window.
/// </summary>
public sealed partial class UserInterface : IInlineSizes
{
    private readonly Host _host;
    private readonly Devices _devices;
    private readonly List<Canvas> _canvases = [];
    private readonly HashSet<string> _toldMissing = [];
    private long _openings;

    public UserInterface(Host host)
    {
        _host = host;
        _devices = host.Devices;
        Fonts = new Fonts(Path.Combine(host.Options.ContentFolder, "fonts")) { Missing = TellMissing };
        Keys = new KeyCaps(Fonts);
        Stickers = new Stickers(this);
        Pictures = new Pictures(Path.Combine(host.Options.ContentFolder, "pictures"), Path.Combine(host.Assets.Folder, "interface", "stills.txt"));
        host.Assets.Provide<Picture>(Pictures.Find, name => Pictures.Find(name) != null);
        Actions = new Actions(host);
        Actions.SchemeChanged += _ => RefreshKeys();
        Actions.Changed += RefreshKeys;
        host.Texts.LanguageChanged += ChangeLanguage;
        host.World.ComponentAdded += Attach;
        host.World.ComponentRemoved += Detach;
        host.On(FrameStep.Input, Step);
        host.On(FrameStep.EndOfFrame, FaceCamera);
    }

    /// <summary>What the window never goes below, and what the interface measures without a window.</summary>
    public static Vector2 LeastSize { get; } = new(1920f, 1080f);

    public Actions Actions { get; }

    public Fonts Fonts { get; }

    /// <summary>How much larger than drawn ordinary texts are.</summary>
    public float TextSize
    {
        get;
        set
        {
            if (field != value)
            {
                field = value;
                _labels.Clear();
                _host.World.FindAll(_labels, true);
                _labels.ForEach(static label => label.FollowSize());
            }
        }
    } = 1f;

    /// <summary>Draws keys and buttons.</summary>
    public KeyCaps Keys { get; }

    public Stickers Stickers { get; }

    public Pictures Pictures { get; }

    /// <summary>
    /// In which clothes somebody is photographed, by his id: parts like "top-hoodie", parted by commas. Parts that are missing are
    /// his own, as for everybody who isn't listed.
    /// </summary>
    public Dictionary<string, string> Clothes { get; } = [];

    /// <summary>The window in interface units.</summary>
    public Vector2 ScreenSize { get; private set; } = LeastSize;

    /// <summary>How many pixels of a window make an interface unit.</summary>
    public static float PixelsForUnit(float width, float height) => MathF.Max(0.01f, MathF.Min(width / LeastSize.X, height / LeastSize.Y));

    /// <summary>Told of everything that can be heard.</summary>
    public event Action<InterfaceSound>? Sounded;

    /// <summary>All canvases, from the lowest to the topmost.</summary>
    public IReadOnlyList<Canvas> Canvases
    {
        get
        {
            Sort();
            return _canvases;
        }
    }

    /// <summary>Tells how large the window is, in any measure.</summary>
    public void Resize(float width, float height)
    {
        Vector2 size = new Vector2(width, height) / PixelsForUnit(width, height);
        if (size != ScreenSize && size.X > 0f && size.Y > 0f)
        {
            ScreenSize = size;
            foreach (Canvas canvas in _canvases)
            {
                (canvas.Transform as Rectangle)?.Reshape();
            }
        }
    }

    /// <summary>A drawn picture by its name. One that is not there is told once and shown to makers.</summary>
    public Picture? Picture(string name)
    {
        if (name.Length == 0)
        {
            return null;
        }

        Picture? found = Pictures.Find(name) ?? FindLive(name);
        if (found == null)
        {
            TellMissing($"There is no picture '{name}'.");
        }

        return found;
    }

    /// <summary>The picture of a camera that gives its own a name.</summary>
    private LivePicture? FindLive(string name)
    {
        foreach (PictureCamera camera in _host.Picture.Pictures)
        {
            if (camera.Picture == name)
            {
                var live = new LivePicture(name, camera.Width, camera.Height);
                Pictures.Add(live);
                return live;
            }
        }

        return null;
    }

    internal void Sound(InterfaceSound sound) => Sounded?.Invoke(sound);

    internal long NextOpening() => ++_openings;

    /// <summary>Says once what content lacks. Players never see it.</summary>
    public void TellMissing(string what)
    {
        if (_toldMissing.Add(what))
        {
            _host.Log.Warning($"[Interface] {what}");
        }
    }

    private void Step()
    {
        Actions.Watch();
        UpdateCursor();
        Actions.UpdateInterface();
        if (!StepAsking())
        {
            StepWriting();
            StepPointers();
            StepNavigation();
        }

        Actions.Update();
    }

    /// <summary>Turns those canvases in the world to the camera that want it.</summary>
    private void FaceCamera()
    {
        foreach (Canvas canvas in _canvases)
        {
            if (canvas is { IsInWorld: true, FacesCamera: true, IsActiveAndEnabled: true } && _host.Cameras.Main is { } camera)
            {
                canvas.Transform.Rotation = camera.View.Rotation;
            }
        }
    }

    private void Attach(Component component)
    {
        if (component.Transform is not Rectangle rectangle)
        {
            return;
        }

        switch (component)
        {
            case Canvas canvas:
                canvas.Interface = this;
                rectangle.Canvas = canvas;
                _canvases.Add(canvas);
                rectangle.Reshape();
                break;
            case Graphic graphic:
                graphic.Interface = this;
                rectangle.Graphics.Add(graphic);
                rectangle.Plate = graphic as Plate ?? rectangle.Plate;
                if (component is IMeasured measured)
                {
                    rectangle.Content = measured;
                    rectangle.Reshape();
                }

                graphic.OnAttached();
                break;
            case Layout layout:
                rectangle.Layout = layout;
                rectangle.Reshape();
                break;
            case Group group:
                rectangle.Group = group;
                break;
            case Clip clip:
                rectangle.Clip = clip;
                break;
            case Control control:
                control.Interface = this;
                break;
            case Screen screen:
                screen.Interface = this;
                break;
        }
    }

    private void Detach(Component component)
    {
        if (component.Transform is not Rectangle rectangle)
        {
            return;
        }

        switch (component)
        {
            case Canvas canvas:
                _canvases.Remove(canvas);
                rectangle.Canvas = null;
                break;
            case Graphic graphic:
                rectangle.Graphics.Remove(graphic);
                rectangle.Plate = ReferenceEquals(rectangle.Plate, component) ? null : rectangle.Plate;
                rectangle.Content = ReferenceEquals(rectangle.Content, component) ? null : rectangle.Content;
                break;
            case Layout layout when rectangle.Layout == layout:
                rectangle.Layout = null;
                rectangle.Reshape();
                break;
            case Group group when rectangle.Group == group:
                rectangle.Group = null;
                break;
            case Clip clip when rectangle.Clip == clip:
                rectangle.Clip = null;
                break;
        }
    }

    private void Sort()
    {
        // Nearly always in order already, so this costs one look at each.
        for (int i = 1; i < _canvases.Count; i++)
        {
            Canvas canvas = _canvases[i];
            int at = i;
            while (at > 0 && (_canvases[at - 1].Order > canvas.Order || (_canvases[at - 1].Order == canvas.Order && _canvases[at - 1].Opened > canvas.Opened)))
            {
                _canvases[at] = _canvases[at - 1];
                at--;
            }

            _canvases[at] = canvas;
        }
    }
}
