/*
 * Lists the albums in the phone, shows the prints of the chosen one, and enlarges a single print.
 * Fill builds the entries, ShowAlbum fills the grid, and Enlarge switches between grid and large
 * picture; both get their prints from Develop. Back first leaves the large picture, and only
 * without one does it pass to the base class.
 */
using Corvane.Engine;
using Corvane.Engine.Content;
using Corvane.Engine.Interface;
using Corvane.Game.Friends;
using Corvane.Game.Friends.Phone;
using Corvane.Game.Kit.Decor;
using Corvane.Game.Talk;

namespace Corvane.Game.UI.Phone;

/// <summary>Photographs of two: an album for each who was the player's girlfriend, its pictures, and one of them large.</summary>
public sealed class PhoneAlbumUI : PhoneApp
{
    public PhoneAlbumSO? albumData;
    public AssetKey<Template> photoTemplate;
    public Rectangle? photos;
    public SceneObject? photosPanel;

    /// <summary>The one that is looked at.</summary>
    public Rectangle? largePhoto;
    public Label? largeCaption;

    [Inject] private RelationshipSystemManager _relationships = null!;
    [Inject] private Talks _talks = null!;

    /// <summary>
    /// The small print whose photograph is large. It stays in the grid meanwhile, so Back can
    /// return the focus to it.
    /// </summary>
    private Button? _lookedAt;

    public override bool Back()
    {
        if (largePhoto is not { Object.IsActive: true })
        {
            return base.Back();
        }

        Enlarge(null);
        if (IsFocusSeen)
        {
            _lookedAt?.Focus();
        }

        return true;
    }

    protected override void Fill()
    {
        Enlarge(null);

        // While there is no photograph at all, there is nothing to open beside the phone.
        bool hasPhotos = albumData?.albums.Any(album => _relationships.HasBeenGirlfriend(album.characterId)) == true;
        // Locked albums are listed too. Once one album is unlocked, the locked ones also get an
        // action, which shows an empty grid with the hint.
        foreach (PhoneAlbumSO.Album album in albumData?.albums ?? [])
        {
            bool isOpen = _relationships.HasBeenGirlfriend(album.characterId);
            if (Add(hasPhotos ? () => ShowAlbum(album, isOpen) : null) is not { } entry)
            {
                return;
            }

            Write(entry, "Name", _talks.NameOf(album.characterId));
            Write(entry, "Second", Host.Texts.Get(isOpen ? "PHONE_ALBUM_UNLOCKED" : "PHONE_ALBUM_LOCKED_HINT"));
            Draw(entry, album.characterId, 0f);
            entry.Transform.Find("Bond")?.Object.SetActive(false);
            if (!isOpen && entry.Get<Button>() is { } button)
            {
                button.LockReason = Host.Texts.Get("PHONE_ALBUM_LOCKED_HINT");
            }
        }
    }

    private static void Clear(Rectangle? holder)
    {
        // Takes the first child until none is left, so it relies on Destroy removing the child
        // from the holder at once. A missing holder ends the loop immediately, as null is not
        // greater than 0.
        while (holder?.ChildCount > 0)
        {
            holder.Children[0].Object.Destroy();
        }
    }

    /// <summary>Photos that nobody has taken yet aren't there to be seen.</summary>
    private void ShowAlbum(PhoneAlbumSO.Album album, bool isOpen)
    {
        // Must come before the caption is set, because Enlarge blanks it and would wipe out the
        // hint of a locked album.
        Enlarge(null);
        Clear(photos);
        largeCaption?.Text = isOpen ? "" : Host.Texts.Get("PHONE_ALBUM_LOCKED_HINT");
        foreach (PhoneAlbumSO.Photo photo in isOpen ? album.photos : [])
        {
            if (Develop(photo, album.characterId, photos)?.Get<Button>() is { } button)
            {
                button.Clicked.Add(() =>
                {
                    _lookedAt = button;
                    Enlarge(photo, album.characterId);
                });
            }
        }
    }

    /// <summary>
    /// A null photo means back to the grid. The former large print is destroyed in either case, so
    /// prints don't pile up in the holder.
    /// </summary>
    private void Enlarge(PhoneAlbumSO.Photo? photo, string with = "")
    {
        photosPanel?.SetActive(photo == null);
        largePhoto?.Object.SetActive(photo != null);
        Clear(largePhoto);
        largeCaption?.Text = photo != null ? Host.Texts.Get(photo.caption) : "";
        if (photo != null && Develop(photo, with, largePhoto) is { } large)
        {
            large.Get<Button>()!.Clicked.Add(() => Back());
            // Fits the print to the holder's width: a print 200 wide in a holder 600 wide grows
            // threefold, with its proportions kept.
            large.Transform.LocalScale *= largePhoto!.Width / ((Rectangle)large.Transform).Width;
            if (IsFocusSeen)
            {
                large.Get<Button>()!.Focus();
            }
        }
    }

    /// <summary>
    /// Gives null when the holder or the template is missing, and callers then show no print. The
    /// template needs Picture/He and Picture/She, each with an Image, and a Button for the large
    /// view; a small print without one can't be opened.
    /// </summary>
    private SceneObject? Develop(PhoneAlbumSO.Photo photo, string with, Rectangle? holder)
    {
        if (holder == null || Host.Assets.Get(photoTemplate) is not { } template)
        {
            return null;
        }

        SceneObject print = World.Copy(template, holder, active: true);
        if (print.GetBelow<Skyline>() is { } town)
        {
            (town.Sky, town.Horizon, town.Seed) = (photo.sky, photo.horizon, photo.street);
        }

        print.Transform.Find("Picture/He")!.Object.Get<Image>()!.PictureName = $"{photo.he}-arga";
        print.Transform.Find("Picture/She")!.Object.Get<Image>()!.PictureName = $"{photo.she}-{with}";
        return print;
    }
}
