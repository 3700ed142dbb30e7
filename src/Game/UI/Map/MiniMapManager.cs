using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Input;
using Corvane.Engine.Interface;
using Corvane.Engine.Navigation;
using Corvane.Game.Core;
using Corvane.Game.Core.Audio;
using Corvane.Game.Kit;
using Corvane.Game.Player;
using Corvane.Game.Town;

namespace Corvane.Game.UI.Map;

/// <summary>
/// Shows the map of the place that the player is in. The town's is painted when the content is built; a room's is drawn
/// from its ground when somebody enters.
/// </summary>
[StepOrder(Late = 20)]
public sealed class MiniMapManager : Component
{
    public SceneObject? largeMapUI;
    public Group? smallMapUI;
    public Image? smallMapImage;
    public Image? largeMapImage;
    public Button? smallMapButton;
    public Button? closeButton;
    public Label? sceneNameText;
    public Rectangle? smallMapIconContainer;
    public Rectangle? largeMapIconContainer;
    public Vector2 smallMapMaskSize = new(232f, 232f);

    /// <summary>Metres from the middle of the small map to its rim.</summary>
    public float smallMapReach = 42f;

    /// <summary>The same in rooms.</summary>
    public float smallMapReachInside = 6f;

    public string defaultPlayerIcon = "arrow";
    public Color defaultPlayerColor = Palette.Crimson;
    public float defaultPlayerIconSize = 76f;

    /// <summary>Pixels along the longer side of a room's map.</summary>
    public int bakeResolution = 512;

    [Inject] private UIRegistry _uiRegistry = null!;
    [Inject] private GameManager _game = null!;
    [Inject] private PlayerRegistry _playerRegistry = null!;
    [Inject] private UserInterface _interface = null!;
    [Inject] private DialogueNotices _notices = null!;

    private readonly Dictionary<NavigationMesh, BakedMap?> _rooms = [];
    private readonly List<MiniMapObject> _signs = [];
    private BakedMap? _town;
    private BakedMap? _bakedMap;
    private bool _isInitialized;
    private bool _isExpanded;
    private bool _showsTown;
    private Vector2 _fullSize;

    /// <summary>Everything that stands on the maps.</summary>
    public IReadOnlyList<MiniMapObject> Signs => _signs;

    /// <summary>The whole town's map, also while one is indoors.</summary>
    public BakedMap? Town => _town;

    /// <summary>Whether the player is in a room, whichever map he looks at.</summary>
    internal bool IsInRoom => _playerRegistry.PlayerTransform is { } player && _town?.Covers(new Vector2(player.Position.X, player.Position.Z)) != true;

    /// <summary>Whether it is the map of a room, and not of the town.</summary>
    public bool IsOfRoom => _bakedMap != _town;

    public Rectangle? SmallMapIconContainer => smallMapIconContainer;

    public Rectangle? LargeMapIconContainer => largeMapIconContainer;

    /// <summary>The visible window of the small map, in interface units.</summary>
    public Vector2 SmallMapMaskSize => smallMapMaskSize;

    public bool IsExpanded => _isExpanded;

    public void Initialize()
    {
        Log.Info("[MiniMapManager] Initializing...");
        _isInitialized = true;
        _town = TownMap.Open(Host.Options.ContentFolder);
        _fullSize = (largeMapImage?.Transform as Rectangle)?.Size ?? Vector2.One;
        smallMapButton?.Clicked.Add(() => SetExpanded(true));
        closeButton?.Clicked.Add(() => SetExpanded(false));
        UpdateState();
    }

    public void RegisterPlayer(SceneObject? player)
    {
        if (player == null)
        {
            return;
        }

        MiniMapObject icon = player.Get<MiniMapObject>() ?? player.Add<MiniMapObject>();
        if (icon.Icon.Length == 0)
        {
            (icon.Icon, icon.IconColor, icon.IconSize) = (defaultPlayerIcon, defaultPlayerColor, defaultPlayerIconSize);
        }

        icon.RotateWithObject = true;
        icon.Initialize(this);
    }

    internal void Add(MiniMapObject sign)
    {
        if (!_signs.Contains(sign))
        {
            _signs.Add(sign);
        }
    }

    internal void Remove(MiniMapObject sign) => _signs.Remove(sign);

    public void ToggleMinimap() => SetExpanded(!_isExpanded);

    /// <summary>Opens the map of the town, wherever the player is.</summary>
    public void ShowTown()
    {
        if (_town != null)
        {
            _showsTown = true;
            Use(_town);
        }

        SetExpanded(true);
    }

    /// <summary>From a room's map to the town's and back: a room says nothing of where to go next.</summary>
    internal void TurnPage()
    {
        if (!IsInRoom)
        {
            return;
        }

        bool isOfRoom = IsOfRoom;
        SetExpanded(false);
        if (isOfRoom)
        {
            ShowTown();
        }
        else if (_playerRegistry.PlayerTransform is { } player)
        {
            ShowMapOf(new Vector2(player.Position.X, player.Position.Z), player.Position);
            SetExpanded(true);
        }
    }

    public void SetExpanded(bool expanded)
    {
        if (_isExpanded != expanded)
        {
            _isExpanded = expanded;
            _showsTown &= expanded;
            UpdateState();
        }
    }

    public Vector2 WorldToUIPosition(Vector3 worldPosition) => GetIconPosition(worldPosition, smallMapIconContainer);

    /// <summary>Whether a place belongs to the map that is shown: from a room one sees nothing of the town.</summary>
    public bool IsOnMap(Vector3 worldPosition) => _bakedMap?.Covers(new Vector2(worldPosition.X, worldPosition.Z)) == true;

    /// <summary>Where a place lies, from the middle of a container for icons.</summary>
    public Vector2 GetIconPosition(Vector3 worldPosition, Rectangle? container)
    {
        if (container == null || _bakedMap == null)
        {
            return Vector2.Zero;
        }

        var place = new Vector2(worldPosition.X, worldPosition.Z);
        if (container == largeMapIconContainer)
        {
            Vector2 share = MinimapUvMath.WorldToNormalized(place, _bakedMap.Center, _bakedMap.HalfX, _bakedMap.HalfZ);
            return (share - new Vector2(0.5f)) * container.Size;
        }

        return _playerRegistry.PlayerTransform is { } player
            ? (place - new Vector2(player.Position.X, player.Position.Z)) / (2f * Reach) * smallMapMaskSize
            : Vector2.Zero;
    }

    protected override void OnWake()
    {
        _playerRegistry.PlayerRegistered += RegisterPlayer;

        _interface.Actions[Actions.Player]["Map"].Started += ToggleByKey;
        _interface.Actions[Actions.Player]["Phone"].Started += PutAway;
        _interface.Actions[Actions.Player]["Backpack"].Started += PutAway;
    }

    protected override void OnDestroy()
    {
        _playerRegistry.PlayerRegistered -= RegisterPlayer;

        _interface.Actions[Actions.Player]["Map"].Started -= ToggleByKey;
        _interface.Actions[Actions.Player]["Phone"].Started -= PutAway;
        _interface.Actions[Actions.Player]["Backpack"].Started -= PutAway;
    }

    protected override void OnLateFrame()
    {
        if (!_isInitialized || _playerRegistry.PlayerTransform is not { } player)
        {
            return;
        }

        if (_isExpanded && _game.IsLoading)
        {
            SetExpanded(false);
        }

        var place = new Vector2(player.Position.X, player.Position.Z);
        if (!_showsTown && _bakedMap?.Covers(place) != true)
        {
            ShowMapOf(place, player.Position);
        }

        if (smallMapImage != null && _bakedMap is { } map)
        {
            Vector4 window = MinimapUvMath.WindowToUvRect(place, Reach, Reach, map.Center, map.HalfX, map.HalfZ);
            smallMapImage.Part = new Vector4(window.X, 1f - window.Y - window.W, window.Z, window.W);
        }
    }

    private float Reach => _bakedMap == _town ? smallMapReach : smallMapReachInside;

    private void RegisterPlayer(PlayerManager player) => RegisterPlayer(player.Object);

    private void ToggleByKey(InputAction action)
    {
        // Whoever hides the display shows something else instead. In a silent street it only isn't seen, and the map is in his pocket.
        if (_playerRegistry.IsPlayerReady && !_game.IsLoading && (_isExpanded || smallMapUI is not { Alpha: 0f } || (World.Find<UIManager>() is { IsHudHidden: false } && !_notices.IsSilenceKept)))
        {
            ToggleMinimap();
        }
    }

    /// <summary>Whoever takes out something else puts the map away.</summary>
    private void PutAway(InputAction action) => SetExpanded(false);

    private void ShowMapOf(Vector2 place, Vector3 position)
    {
        if (_town?.Covers(place) == true)
        {
            Use(_town);
            return;
        }

        foreach (NavigationMesh mesh in Host.Navigation.Meshes)
        {
            if (!mesh.Bounds.Grown(1f).Contains(position))
            {
                continue;
            }

            if (!_rooms.TryGetValue(mesh, out BakedMap? room))
            {
                _rooms.Clear();
                _rooms.Add(mesh, null);
                Bake(mesh);
            }
            else if (room != null)
            {
                Use(room);
            }

            return;
        }
    }

    private async void Bake(NavigationMesh mesh)
    {
        int resolution = bakeResolution;
        BakedMap map = await Task.Run(() => RoomMapBake.Draw(mesh, resolution));
        if (!IsDestroyed && _rooms.ContainsKey(mesh))
        {
            _rooms[mesh] = map;
        }
    }

    private void Use(BakedMap map)
    {
        _bakedMap = map;
        if (smallMapImage != null)
        {
            smallMapImage.Picture = map.Picture;
        }

        if (largeMapImage != null)
        {
            largeMapImage.Picture = map.Large ?? map.Picture;

            // The town is scrolled, a room is seen whole, in the middle of the paper.
            var picture = (Rectangle)largeMapImage.Transform;
            Vector2 room = map == _town ? _fullSize : Vector2.Min(_fullSize, picture.Above!.Size);
            picture.Size = new Vector2(map.HalfX, map.HalfZ) * MathF.Min(room.X / map.HalfX, room.Y / map.HalfZ);
            picture.Offset = new Vector2(0f, -MathF.Max(0f, picture.Above!.Height - picture.Height) * 0.5f);
        }
    }

    private void UpdateState()
    {
        largeMapUI?.SetActive(_isExpanded);
        _uiRegistry.ShowPlayerHUD(!_isExpanded);
    }
}
