using System.Numerics;
using Corvane.Engine;
using Corvane.Engine.Cameras;
using Corvane.Engine.Content;
using Corvane.Engine.Graphics;
using Corvane.Engine.Interface;
using Corvane.Game.Player;
using Corvane.Game.Talk;
using Corvane.Game.Things.Clothes;

namespace Corvane.Game.UI.Goods;

/// <summary>
/// A mirror, and beside it what can be put on. Whatever is chosen is worn in the glass at once; only the button pays for it or keeps
/// it. The town goes on meanwhile.
/// </summary>
public abstract class MirrorUI : ClothesUI
{
    /// <summary>Where the reflection stands: far from the town, on level ground, since hair falls down to there.</summary>
    private static readonly Vector3 s_stand = new(-2400f, 0f, -2400f);

    private const string Reflection = "reflection";

    private const int Width = 850, Height = 996;

    private const float FieldOfView = 18f, CameraTime = 0.25f, Average = 1.75f, FirstTurn = 12f;

    /// <summary>Who stands behind it speaks when he leaves.</summary>
    private const string Words = "mirrors";

    public Tabs? tabs;

    /// <summary>What each tab shows, in their order.</summary>
    public List<CostumeType> categories = [];
    public Image? glass;
    public ModelTurner? turner;

    [Inject] private IPlayerService _players = null!;
    [Inject] private Talks _talks = null!;

    private SceneObject? _stand;
    private SceneCamera? _eye;
    private CharacterSkin? _body;
    private Vector2 _frame;
    private float _size = 1f;
    private bool _hasChanged;

    /// <summary>Whoever has a word to say about it: the moment of his lines; nobody for an empty one.</summary>
    protected virtual string Speaker => "";

    private CostumeType Category => categories[Math.Clamp(tabs?.Chosen ?? 0, 0, categories.Count - 1)];

    /// <summary>What his words are about: that somebody leaves as he came, or with something new.</summary>
    protected virtual string MomentOf(bool hasChanged) => hasChanged ? "_new" : "_same";

    protected abstract IEnumerable<CostumeSO> GetGoods(CostumeType category);

    protected override IEnumerable<CostumeSO> GetGoods() => GetGoods(Category);

    /// <summary>What the card says of something that is owned.</summary>
    protected virtual string OwnedKeyOf(CostumeSO costume) => "MIRROR_OWNED";

    protected override void OnWake()
    {
        base.OnWake();
        tabs?.Changed.Add(_ => ShowGoods());
    }

    protected override void OnEnable()
    {
        _hasChanged = false;
        StandBeforeMirror();
        base.OnEnable();
    }

    protected override void OnDisable()
    {
        base.OnDisable();
        _stand?.Destroy();
        _stand = null;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        Look(1f - MathF.Exp(-Time.UnscaledFrameTime * 4f / CameraTime));
    }

    /// <summary>By the player's wish, or because somebody is after him. Nothing that was only tried on stays.</summary>
    protected override void Leave()
    {
        base.Leave();
        if (Speaker.Length > 0 && !IsFighting)
        {
            _talks.Say(Words, Speaker + MomentOf(_hasChanged));
        }
    }

    protected override void LookAt(CostumeSO goods, bool isFirst)
    {
        if (!isFirst)
        {
            Audio.PlaySFX("Cloth");
        }

        _body?.TryOn(goods);
    }

    protected override void Use(CostumeSO goods)
    {
        base.Use(goods);
        _hasChanged = true;
    }

    protected override void Fill(SceneObject card, CostumeSO goods)
    {
        bool isDrawn = goods.itemIcon is not (null or StillPicture);
        card.Get<Plate>()!.Picture = isDrawn ? goods.itemIcon!.Name : "";
        if (!isDrawn && card.Transform.Find("Photograph") is { } photograph)
        {
            photograph.Object.GetBelow<Image>(true)!.Picture = Interface.Picture(Wardrobe.GetPhotograph(goods));
            photograph.Object.SetActive(true);
        }

        card.Transform.Find("Name")?.Object.Get<Label>()?.Text = NameOf(goods);
    }

    protected override void ShowCard(Button card, CostumeSO goods)
    {
        bool isOwned = IsOwned(goods), isWorn = IsInUse(goods);
        card.Object.Get<Plate>()!.Icon = isWorn ? "check" : "";
        card.Transform.Find("Price")?.Object.SetActive(!isOwned);
        card.Transform.Find("Owned")?.Object.SetActive(isOwned);
        card.Transform.Find("Price")?.Object.Get<Label>()?.Text = PriceOf(goods);
        card.Transform.Find("Owned")?.Object.Get<Label>()?.Text = Host.Texts.Get(isWorn ? "MIRROR_WORN" : OwnedKeyOf(goods));
    }

    private void StandBeforeMirror()
    {
        if (Host.Assets.Get<Template>("people/reflection") is not { } template || _players.PlayerManager is not { } player)
        {
            return;
        }

        string person = player.GetBelow<PersonFigure>(true)?.Person ?? "arga";
        _stand = World.Create("Mirror", scene: Object.Scene);
        _stand.Transform.Position = s_stand;
        SceneObject body = World.Copy(template, _stand.Transform, s_stand, Maths.Turn(180f - FirstTurn), false);
        body.GetBelow<PersonFigure>(true)!.Person = person;
        _size = Host.Assets.Get<PersonModel>(person)?.Height / Average ?? 1f;
        body.SetActive(true);
        _body = body.GetBelow<CharacterSkin>();
        turner?.Model = body.Transform;
        SceneObject eye = World.Create("Eye", _stand.Transform, active: false);
        _eye = eye.Add<SceneCamera>();
        (_eye.FieldOfView, _eye.Far) = (FieldOfView, 30f);
        _frame = FrameOf(Category);
        Look(1f);
        PictureCamera picture = eye.Add<PictureCamera>();
        (picture.Picture, picture.Width, picture.Height, picture.IsLive) = (Reflection, Width, Height, true);
        eye.SetActive(true);
        glass?.Picture = new LivePicture(Reflection, Width, Height);
    }

    /// <summary>The middle of what is looked at, and how much of him is seen, in metres for somebody of average size.</summary>
    private static Vector2 FrameOf(CostumeType category) => category switch
    {
        CostumeType.HAIR => new Vector2(1.56f, 0.74f),
        CostumeType.TOP_WEAR => new Vector2(1.24f, 1.26f),
        CostumeType.BOTTOM_WEAR => new Vector2(0.62f, 1.34f),
        CostumeType.SHOES => new Vector2(0.24f, 0.72f),
        _ => new Vector2(0.93f, 2.06f),
    };

    private void Look(float share)
    {
        _frame = Vector2.Lerp(_frame, FrameOf(Category), share);
        if (_eye.IsAlive())
        {
            float distance = _frame.Y * _size * 0.5f / MathF.Tan(FieldOfView * 0.5f * Maths.DegreesToRadians);
            Vector3 middle = s_stand + Vector3.UnitY * (_frame.X * _size), from = middle + new Vector3(0f, distance * 0.04f, -distance);
            _eye.Transform.Place(from, Maths.Look(middle - from));
        }
    }
}
